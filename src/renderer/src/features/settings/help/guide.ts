/** Text in which **this** stands out. */
export type RichText = string

/** One table of settings that belong together. */
export interface Settings {
  /** The device or topic. */
  title: string
  /** Where on the device they are found. */
  where?: string
  /** Name and value. */
  rows: readonly (readonly [name: string, value: RichText])[]
  notes?: readonly RichText[]
}

export interface Guide {
  id: string
  title: string
  /** Shown while the guide is closed. */
  summary: string
  intro: RichText
  sections: readonly Settings[]
  check?: readonly RichText[]
  /** Symptom and remedy. */
  troubleshooting?: readonly (readonly [symptom: string, fix: RichText])[]
}
