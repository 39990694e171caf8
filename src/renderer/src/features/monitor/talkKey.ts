/*
 * Builds the parameter keys of a talkback channel, under the `sys` entity.
 */
import { type ParamKey, paramKey, type TalkChannel, type TalkField, talkPath } from '../../../../shared/domain/params'

export const talkKey = (talk: TalkChannel, field: TalkField): ParamKey => paramKey('sys', talkPath(talk, field))
