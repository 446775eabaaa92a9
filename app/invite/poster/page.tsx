import { useEffect, useRef, useState } from 'react'
import { IconButton } from '../../../kit/controls/icon-button.tsx'
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { glyphPolyline } from '../../../kit/glyphs/glyph-shapes.ts'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { useArrivalHold } from '../../../kit/routes/use-arrival-hold.ts'
import { runAfterFrame } from '../../common/tasks/run-after-frame.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { WavingPebbo } from '../../elements/mascot/pebbo.tsx'
import { dialogsProvider } from '../../elements/messages/dialogs.ts'
import { InlineMessage } from '../../elements/messages/inline-message.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { plainFileName, saveFile } from '../../elements/save-file.ts'
import { shareText } from '../../elements/sharing.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { currentAppLocalizations } from '../../texts/app-localizations.ts'
import { reportFailure } from '../../texts/report-failure.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { copyInviteText, WhileSignedIn } from '../pieces.tsx'
import type { PlatformInviteOverview } from '../records.ts'
import { drawInvitePoster } from './draw.ts'
import { inviteShareText, posterWords } from './words.ts'
import './page.css'

/** The page with the invitation poster, to save or share it. */
export function InvitePosterPage({ overview }: { overview: PlatformInviteOverview }) {
  return (
    <Scaffold title={useAppLocalizations().invitePosterTitle}>
      <WhileSignedIn>
        <PosterAndActions overview={overview} />
      </WhileSignedIn>
    </Scaffold>
  )
}

function PosterAndActions({ overview }: { overview: PlatformInviteOverview }) {
  const texts = useAppLocalizations()
  const container = useContainer()
  const dialogs = container.read(dialogsProvider)
  const { model, poster, error } = useInvitePoster(overview)
  const [busy, setBusy] = useState(false)
  const run = async (task: () => Promise<void>) => {
    setBusy(true)
    await task().catch((failure: unknown) =>
      dialogs.showBanner(reportFailure('Passing on a poster', failure), { level: 'error' }),
    )
    setBusy(false)
  }
  const fileName = `torvane-invite-${overview.code}.png`
  const save = async (bytes: Poster['bytes']) => {
    if ((await saveFile(fileName, bytes)) !== null) dialogs.showBanner(texts.inviteImageSaved)
  }
  const share = () => {
    const files = poster && [
      new File([poster.bytes], plainFileName(fileName), { type: 'image/png' }),
    ]
    return shareText(container, inviteShareText(texts, overview), { files })
  }
  const actions: [Glyph, string, (() => Promise<void>) | undefined][] = [
    [download, texts.inviteSaveImage, poster && (() => run(() => save(poster.bytes)))],
    [AppGlyphs.link, texts.inviteCopyLink, () => copyInviteText(container, overview.link)],
    [Glyphs.copy, texts.inviteCopyCode, () => copyInviteText(container, overview.code)],
    [AppGlyphs.share, texts.more, () => run(share)],
  ]
  return (
    <main className="invite invite-poster">
      <div className="stage">
        <div ref={model} hidden>
          <WavingPebbo />
        </div>
        {poster && <img src={poster.address} alt={poster.description} />}
        {error && <InlineMessage level="error" message={error} />}
      </div>
      <h2>{texts.inviteShareTo}</h2>
      <div className="actions">
        {actions.map(([glyph, label, action], index) => (
          <ShareAction
            key={index}
            glyph={glyph}
            label={label}
            onPressed={busy ? undefined : action}
          />
        ))}
      </div>
    </main>
  )
}

function ShareAction({
  glyph,
  label,
  onPressed,
}: {
  glyph: Glyph
  label: string
  onPressed?: () => unknown
}) {
  return (
    <div>
      <IconButton tooltip={label} disabled={!onPressed} onClick={onPressed}>
        <GlyphIcon glyph={glyph} size={22} />
      </IconButton>
      <p className="two-lines" aria-hidden="true">
        {label}
      </p>
    </div>
  )
}

interface Poster {
  readonly bytes: Uint8Array<ArrayBuffer>
  readonly address: string
  readonly description: string
}

/** Draws the poster in advance, since browsers save and share only right after a press. `model` contains the mascot. */
function useInvitePoster(overview: PlatformInviteOverview) {
  const model = useRef<HTMLDivElement>(null)
  const [drawn, setDrawn] = useState<{ poster?: Poster; error?: string }>()
  useArrivalHold(!drawn)
  useEffect(() => {
    const words = posterWords(currentAppLocalizations.value, overview)
    const draw = async (): Promise<Poster> => {
      const mascot = model.current!.querySelector('svg')!
      await new Promise<void>(runAfterFrame) // Lets the page open first.
      const picture = await drawInvitePoster(words, overview.link, mascot)
      const bytes = new Uint8Array(await picture.arrayBuffer())
      return {
        bytes,
        address: URL.createObjectURL(picture),
        description: Object.values(words).join('\n'),
      }
    }
    const drawing = draw().then(
      (poster) => ({ poster }),
      (failure: unknown) => ({ error: reportFailure('Drawing a poster', failure) }),
    )
    void drawing.then(setDrawn)
    return () =>
      void drawing.then((drawn) => 'poster' in drawn && URL.revokeObjectURL(drawn.poster.address))
  }, [overview])
  return { model, ...drawn }
}

const download: Glyph = {
  shapes: [
    glyphPolyline('line', [4.4, 14.6], [4.4, 20, 2.4], [19.6, 20, 2.4], [19.6, 14.6]),
    glyphPolyline('line', [12, 3.6], [12, 14.8]),
    glyphPolyline('line', [7.8, 11], [12, 15.2, 0.4], [16.2, 11]),
  ],
}
