/*
 * Shows a link as selectable text and offers buttons to copy it, share it or open its QR code. The
 * buttons get their actions from one hook, which ties the copying and sharing helpers to the app's
 * container and to the page the button is on. That tie lets the helpers ask, when they have
 * finished, whether the page is still there.
 */
import type { Glyph } from '../../../kit/glyphs/glyph.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { copyText, shareText } from '../../elements/sharing.ts'
import { useContainer } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AgentWell } from './cards.tsx'

/**
 * The text stays selectable, so it can be copied by hand as well as with the buttons.
 */
export function AgentLinkBox({ text, glyph }: { text: string; glyph: Glyph }) {
  return (
    <AgentWell className="link-box">
      <GlyphIcon glyph={glyph} size={16} />
      <SelectableText>{text}</SelectableText>
    </AgentWell>
  )
}

/** Buttons to copy a link, and to share it or show its QR code. */
export function AgentLinkActions({ text, onQr }: { text: string; onQr?: () => void }) {
  // A caller that passes onQr gets the QR button in place of the share button, so the row has two
  // buttons either way. Such a caller can place AgentShareButton elsewhere.
  const texts = useAppLocalizations()
  const { copyAgentText } = useAgentSharing()
  return (
    <div className="equals">
      <SimpleActionButton
        label={texts.copy}
        glyph={Glyphs.copy}
        onPressed={() => copyAgentText(text)}
      />
      {onQr ? (
        <SimpleActionButton label={texts.qrcode} glyph={AppGlyphs.qrCode} onPressed={onQr} />
      ) : (
        <AgentShareButton text={text} />
      )}
    </div>
  )
}

export function AgentShareButton({ text }: { text: string }) {
  const { shareAgentText } = useAgentSharing()
  return (
    <SimpleActionButton
      label={useAppLocalizations().agentShare}
      glyph={AppGlyphs.share}
      onPressed={() => shareAgentText(text)}
    />
  )
}

/** Functions to copy and share a text. They show no confirmation once the page is closed. */
export function useAgentSharing() {
  const container = useContainer()
  const { route } = useRoute()
  // A function rather than a value, so that route.isLeaving is read when the helper asks and not
  // when the component rendered. The page may be closed in between.
  const asker = { isWanted: () => !route.isLeaving }
  return {
    copyAgentText: (text: string) => void copyText(container, text, asker),
    shareAgentText: (text: string) => void shareText(container, text, asker),
  }
}
