/*
 * Asks the same question in a destructive and a plain form through `inside.confirm`, with the host
 * that draws it in the same story.
 */
import { ConfirmDialogHost } from '../../../src/renderer/src/components/controls/ConfirmDialogHost'
import { inside } from '../inside'

/**
 * The answer is dropped with `void`, so neither button changes anything on the console.
 */
const ask = (destructive: boolean) =>
  void inside.confirm({
    title: 'Recall "Encore"?',
    message: 'This changes 214 settings of the console at once.',
    confirmLabel: destructive ? 'Recall' : undefined,
    destructive,
  })

export const stories = {
  Questions: () => (
    <>
      <button type="button" onClick={() => ask(true)}>
        Recall
      </button>
      <button type="button" onClick={() => ask(false)}>
        Save
      </button>
      <ConfirmDialogHost />
    </>
  ),
}
