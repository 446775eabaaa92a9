/*
 * Shows a URL as a QR code and lets the person save it as a PNG or share it. The visible code
 * comes from `QrCodeView`, while `renderQr` draws a separate picture on a canvas for the file.
 * That work starts with the first render, and pressing the save button only waits for its promise
 * before handing the bytes to `saveFile`.
 */
import { useMemo, useState } from 'react'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { logFailure } from '../../common/log/log.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { QrCodeView } from '../../elements/qr/code-view.tsx'
import { darkModulesPath, QrMatrix } from '../../elements/qr/matrix.ts'
import { saveFile } from '../../elements/save-file.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AgentShareButton } from '../views/links.tsx'
import { ForThisAccount } from '../views/page.tsx'
import './qr-sheet.css'

/** A sheet with an agent's URL as a QR code, to save or share it. */
export function AgentQrSheet({ url, host }: { url: string; host: string }) {
  const texts = useAppLocalizations()
  const { read } = useContainer()
  const { route } = useRoute()
  // Shows the button as busy and takes away its handler, so a second press can't start another
  // save meanwhile.
  const [saving, setSaving] = useState(false)
  // Rendered in advance, since browsers open the save dialog only right after a press.
  const picture = useMemo(() => renderQr(url), [url])
  const save = async () => {
    // Read outside the `try` block, so that the `catch` block can use it too.
    const dialogs = read(dialogsProvider)
    setSaving(true)
    try {
      const bytes = await picture
      // Turns the null from `renderQr` into an exception, so this case takes the same path as a
      // failed save: a log entry and the error banner.
      if (!bytes) throw new Error('QR code too long')
      const saved = await saveFile(`${host}.png`, bytes)
      // A null result brings no banner at all, and success isn't announced once the sheet is
      // closing. A failure is reported in either case.
      if (saved !== null && !route.isLeaving)
        dialogs.showBanner(texts.agentQrSaved, { level: 'success' })
    } catch (failure) {
      logFailure('Saving a QR code failed', failure)
      dialogs.showBanner(texts.agentQrSaveFailed, { level: 'error' })
    }
    // Reached after success and failure alike, because the `catch` block doesn't rethrow.
    setSaving(false)
  }
  return (
    <Scaffold title={texts.agentQrTitle}>
      <ForThisAccount>
        <div className="agent-page agent-qr-sheet">
          <QrCodeView data={url} size={220} />
          <p>{host}</p>
          <div className="equals">
            <SimpleActionButton
              label={texts.agentQrSave}
              busy={saving}
              onPressed={saving ? undefined : () => void save()}
            />
            <AgentShareButton text={url} />
          </div>
        </div>
      </ForThisAccount>
    </Scaffold>
  )
}

/** Renders a QR code as a PNG, black on white in any theme. Null if the text is too long or the browser fails. */
async function renderQr(text: string): Promise<Uint8Array<ArrayBuffer> | null> {
  const [moduleSide, quietZone] = [12, 4]
  const matrix = QrMatrix.encode(text)
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d')
  if (!matrix || !pen) return null
  // The quiet zone lies on both sides. A matrix of 29 modules gives (29 + 8) × 12 = 444 pixels a
  // side.
  canvas.width = canvas.height = (matrix.size + 2 * quietZone) * moduleSide
  pen.fillStyle = 'white'
  // Fills the margin as well. A new canvas is transparent, so the code would otherwise have no
  // light ground of its own.
  pen.fillRect(0, 0, canvas.width, canvas.height)
  // Scaling has to come before the translation, so that the shift counts in modules: 4 modules
  // become 48 pixels. The other way round it would be 4 pixels.
  pen.scale(moduleSide, moduleSide)
  pen.translate(quietZone, quietZone)
  pen.fillStyle = 'black'
  pen.fill(new Path2D(darkModulesPath(matrix)))
  // `toBlob` reports through a callback and passes null if it can't create the image, which the
  // next line returns unchanged.
  const png = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve))
  return png && new Uint8Array(await png.arrayBuffer())
}
