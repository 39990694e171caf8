const IPV4_PART = '(25[0-5]|2[0-4][0-9]|1?[0-9]?[0-9])'
const IPV4 = new RegExp(`^${IPV4_PART}(\\.${IPV4_PART}){3}$`)
const HOST_NAME = /^[a-z0-9]([a-z0-9.-]{0,253}[a-z0-9])?$/i

/** Whether a console can be asked for at this address or name. */
export const isValidHost = (text: string): boolean => (/^[0-9.]*$/.test(text) ? IPV4 : HOST_NAME).test(text)

/** The address in a typed text. The number pad of many keyboards has a comma where an address has its dots. */
export const typedHost = (text: string): string => text.trim().replaceAll(',', '.')

/** Whether it has the form of a name, which every address has too. */
export const isHostName = (text: string): boolean => HOST_NAME.test(text)
