import type { ParamValues } from '../../../../shared/domain/params'
import type { IpcResult } from '../../../../shared/ipc/results'
import { api } from '../../services/api'
import { planChannelKeys, planSourceKeys } from './patchPlan'

/** What a plan needs of the linked desk. Which inputs to ask for depends on what feeds its channels. */
export async function readLinked(count: number): Promise<IpcResult<ParamValues>> {
  const channels = await api().linked.getValues(planChannelKeys(count))
  if (!channels.ok) return channels
  const sources = await api().linked.getValues(planSourceKeys(channels.value, count))
  return sources.ok ? { ok: true, value: { ...channels.value, ...sources.value } } : sources
}
