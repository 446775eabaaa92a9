/*
 * Offers two buttons for each level of banner, which put messages into a queue that the gallery
 * hands to the app. The first shows the example text at once. The second shows a short banner with
 * a callback, and that callback queues the example text at the same level.
 */
import { BannerQueue } from '../../banners/banner-queue.ts'
import { OutlinedButton } from '../../controls/button.tsx'
import { Panel, PanelRow } from '../panel.tsx'

/**
 * Created once for the module, because the buttons and the app must share the same queue: banners
 * put into another one would not reach the app.
 */
export const banners = new BannerQueue()

const examples = {
  info: 'The link was copied',
  success: 'Your plan was renewed',
  warning: 'This line is slow at the moment. Another one may serve you better until it recovers.',
  error:
    'The connection failed because the server did not answer in time. Check whether you are online, try another line, and write to us when none of them works: we are there day and night, and we answer everybody.',
} as const

/** Buttons that each show a kind of banner at the top of the window. */
export function Banners() {
  return (
    <Panel>
      {(['info', 'success', 'warning', 'error'] as const).map((level) => (
        <PanelRow key={level} name={level}>
          <OutlinedButton onClick={() => banners.show(examples[level], level)}>
            Tell something
          </OutlinedButton>
          <OutlinedButton
            onClick={() =>
              banners.show(`Tap to know more (${level})`, level, () =>
                banners.show(examples[level], level),
              )
            }
          >
            Offer something
          </OutlinedButton>
        </PanelRow>
      ))}
    </Panel>
  )
}
