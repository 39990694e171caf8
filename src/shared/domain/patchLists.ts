/** The longest source name that the console takes. */
export const PATCH_NAME_MAX = 16
export const PATCH_LIST_MAX_LINES = 64

export interface PatchLine {
  /** Empty leaves the name of that channel's source as it is. */
  name: string
  /** The input needs 48 V. */
  phantom: boolean
}

export const BLANK_LINE: PatchLine = { name: '', phantom: false }
export const isBlank = ({ name, phantom }: PatchLine): boolean => name === '' && !phantom

/** An input list of a festival or tour. Line N is what feeds channel N. */
export interface PatchList {
  id: string
  name: string
  notes?: string
  /** Wall clock, in ms since 1970. */
  createdAt: number
  updatedAt: number
  lines: PatchLine[]
}

export interface SavePatchListRequest {
  /** Absent for a new list. */
  id?: string
  /** The `updatedAt` of the list that was edited. One that has been saved or deleted since is left as it is. */
  editedFrom?: number
  name: string
  notes?: string
  lines: PatchLine[]
}
