/*
 * Presents the rules in a sheet and reports whether the person wants to go on to invite somebody.
 * `showInviteRules` ties the confirming button to closing the sheet with `true`, and the caller
 * decides what follows. The sheet itself only formats the overview: an introduction with the code,
 * a table of rewards by period, and numbered notes.
 */
import type { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { showSheet } from '../../../kit/sheets/show-sheet.tsx'
import { SimpleActionButton } from '../../elements/action-button.tsx'
import { Scaffold } from '../../elements/pages/scaffold.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { ListItem } from '../../elements/rows/list-item.tsx'
import { planPeriodInviteLabel } from '../../texts/labels.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { inviteDuration } from '../duration.ts'
import { InviteNumberMark, WhileSignedIn } from '../pieces.tsx'
import type { PlatformInviteOverview } from '../records.ts'
import './rules-sheet.css'

/** Shows the rules. Returns true if the person wants to invite somebody now, otherwise null. */
export const showInviteRules = (navigator: BaseNavigator, overview: PlatformInviteOverview) =>
  showSheet<true>(navigator, (close) => (
    <InviteRulesSheet overview={overview} onConfirm={() => close(true)} />
  ))

/**
 * Knows nothing of the navigator, only the callback, so what a confirmation means stays with
 * `showInviteRules`.
 */
function InviteRulesSheet({
  overview,
  onConfirm,
}: {
  overview: PlatformInviteOverview
  onConfirm: () => void
}) {
  const texts = useAppLocalizations()
  const { code, rules, inviteeBonusDays: gift } = overview
  // The note on the friend's bonus comes first, but only if there is a bonus. The numbers follow
  // the position, so 60 days give five notes and 0 days give four, in both cases counted from 1
  // without a gap.
  const notes = [
    ...(gift > 0 ? [texts.inviteRuleBonus(inviteDuration(texts, gift))] : []),
    texts.inviteRuleAuto,
    texts.inviteRulePending,
    texts.inviteRuleRefund,
    texts.inviteRuleSelf,
  ]
  return (
    <Scaffold title={texts.inviteRulesTitle}>
      <WhileSignedIn>
        <div className="invite invite-rules">
          <p>{stressed(texts.inviteRulesIntro(code), code)}</p>
          <SimpleSection>
            <ListItem
              title={<span className="caption">{texts.inviteRulesFriendBuys}</span>}
              trailing={texts.inviteRulesYouGet}
            />
            {rules.map(({ period, days }, index) => (
              <ListItem
                key={index}
                title={planPeriodInviteLabel(period, texts)}
                trailing={<strong>{inviteDuration(texts, days)}</strong>}
              />
            ))}
          </SimpleSection>
          <ol role="list">
            {notes.map((note, index) => (
              <li key={note}>
                <InviteNumberMark number={index + 1} diameter={20} />
                {note}
              </li>
            ))}
          </ol>
          <SimpleActionButton primary label={texts.inviteRulesConfirm} onPressed={onConfirm} />
        </div>
      </WhileSignedIn>
    </Scaffold>
  )
}

/**
 * Emphasises the first occurrence of the word. With "Share FRIEND today" and "FRIEND", the index
 * is 6: "Share " stays before it, and " today" follows from index 12. Searching the finished
 * sentence leaves each translation free to place the code where it likes.
 */
function stressed(text: string, word: string) {
  // An empty word would be found at 0 and give an empty emphasis, so it counts as not found.
  const at = word ? text.indexOf(word) : -1
  if (at < 0) return text
  return (
    <>
      {text.slice(0, at)}
      <strong>{word}</strong>
      {text.slice(at + word.length)}
    </>
  )
}
