import { isOn, paramKey, type TalkChannel, talkPath } from '../../../shared/domain/params'
import { createLeftDesks } from './leftDesks'
import { useLinkedStore } from './linkedStore'

function createLeftTalk(talk: TalkChannel) {
  const useLeftTalk = createLeftDesks({
    storageKey: `corvane.left-talk-${talk}`,
    isOn: (values) => isOn(values[paramKey('sys', talkPath(talk, 'on'))]),
  })
  /** The linked desk says itself when somebody has closed it there. */
  const look = () => {
    const { connection, openTalks } = useLinkedStore.getState().state
    const serial = connection.identity?.serial
    if (serial && openTalks && !openTalks.includes(talk)) useLeftTalk.getState().closeWarning(serial)
  }
  useLinkedStore.subscribe(look)
  useLeftTalk.subscribe(look)
  return useLeftTalk
}

/** The desks at which each talkback was left open. */
export const LEFT_TALKS = { A: createLeftTalk('A'), B: createLeftTalk('B') } satisfies Record<TalkChannel, unknown>
