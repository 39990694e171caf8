import { STRIP_KINDS } from './entities'
import type { ParamKey } from './params'

const ENTERED = paramKeyForm('[1-9]\\d*')

/** Whether a key that the user enters now is well formed. Stored keys may be older and are read by their schema. */
export const isParamKeyText = (text: string): text is ParamKey => ENTERED.test(text)

export function paramKeyForm(index: string): RegExp {
  const numbered = `(?:${[...STRIP_KINDS, 'fx', 'mgrp'].join('|')})\\.${index}`
  const point = `(?:in|out)\\.[A-Z$]+\\.${index}`
  return new RegExp(`^(?:${numbered}|${point}|sys)/.+$`)
}
