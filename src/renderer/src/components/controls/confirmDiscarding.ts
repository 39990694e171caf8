import { confirm } from './confirm'

/** Before what somebody has typed or chosen is dropped. */
export const confirmDiscarding = (): Promise<boolean> =>
  confirm({
    title: 'Unsaved changes',
    message: 'What you have entered hasn’t been saved.',
    confirmLabel: 'Discard',
    destructive: true,
  })
