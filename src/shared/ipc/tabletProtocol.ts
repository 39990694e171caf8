/** Name of the meta tag in a tablet's page that tells what the computer is: "Mac" or "PC". */
export const HOST_META = 'corvane-host'

/** What a tablet learns of the computer as it connects. */
export interface RemoteWelcome {
  deviceId: string
  deviceName: string
  macName: string
  /** Absent from older computers. */
  host?: 'Mac' | 'PC'
}
