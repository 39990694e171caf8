import type { ParamValue } from './params'

const CONSOLE_DEFAULT = /^mgrp\.?\s*\d+$/i

/** The name that somebody gave the group; nothing while it still has the console's own, such as "MGRP.1". */
export function givenMuteGroupName(name: ParamValue | undefined): string | undefined {
  const given = typeof name === 'string' ? name.trim() : ''
  return given === '' || CONSOLE_DEFAULT.test(given) ? undefined : given
}
