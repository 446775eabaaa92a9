/*
 * Runs a navigator in a device frame whose pages can open further pages, sheets, dialogs and
 * containers over themselves. Each opening passes a `close` function to what it shows and yields a
 * promise; the answer given to `close` comes back through it and appears in the opener's footer.
 * Page builds the common bar for all of them, and whether it gets a `close` decides which buttons
 * that bar has.
 */
import { type ReactNode, useState } from 'react'
import { TextButton } from '../../controls/button.tsx'
import { TonalButtonTheme } from '../../controls/tonal-button.tsx'
import { AlertDialog } from '../../dialogs/alert-dialog.tsx'
import { showFloatingDialog } from '../../dialogs/show-floating-dialog.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import { TextField } from '../../input/text-field.tsx'
import { ListRow } from '../../lists/list-row.tsx'
import { ListSection } from '../../lists/list-section.tsx'
import { LumiraList } from '../../lists/lumira-list.tsx'
import { BaseNavigator } from '../../routes/base-navigator.tsx'
import { OpenContainer } from '../../routes/container/open-container.tsx'
import { Navigator } from '../../routes/navigator.tsx'
import { PopGuard } from '../../routes/pop-guard.tsx'
import { useNavigator } from '../../routes/route-context.ts'
import { showExtend, showFormSheet, showSheet, showSnapSheet } from '../../sheets/show-sheet.tsx'
import { AppBar } from '../../shell/bars/app-bar.tsx'
import { AppBarActionButton } from '../../shell/bars/app-bar-action-button.tsx'
import { BarItemPresence } from '../../shell/bars/bar-item-presence.tsx'
import type { IconButtonData } from '../../shell/bars/icon-button-data.ts'
import { LumiraScaffold } from '../../shell/scaffold.tsx'
import { useIsInCompactSheet } from '../../shell/sheet-provider.tsx'
import { ViewScope } from '../../shell/view-scope.ts'
import './routes.css'

/** Pages, sheets and dialogs over each other, on a phone and in a wide window. */
export function Routes() {
  // Changes only the scope's value and an attribute of the frame. The navigator below is kept in
  // state, so the pages already opened stay open when the view switches.
  const [isMobile, setIsMobile] = useState(true)
  const [navigator] = useState(() => new BaseNavigator())
  return (
    <>
      <label>
        <input
          type="checkbox"
          checked={isMobile}
          onChange={({ target }) => setIsMobile(target.checked)}
        />{' '}
        as on a phone
      </label>
      <div className="device" data-mobile={isMobile}>
        <ViewScope value={isMobile ? 'mobile' : 'wide'}>
          <Navigator navigator={navigator}>
            <Openers title="First page" />
          </Navigator>
        </ViewScope>
      </div>
    </>
  )
}

/**
 * Takes the answer with which a route is closed, which becomes the result for the page that opened
 * it.
 */
type Close = (answer: string) => void

/** A page that opens all kinds of others, and shows the results with which they were closed. */
function Openers({ title, close }: { title: string; close?: Close }) {
  const navigator = useNavigator()
  // Undefined means that nothing has been closed yet and gives an empty footer. Null is a result
  // like any other and reads "The answer was: null".
  const [answer, setAnswer] = useState<string | null>()
  // Takes a function instead of a promise, so nothing opens before the tap. The name doubles as
  // the key, which the rows mapped from `questions` need.
  const open = (name: string, opening: () => Promise<string | null>) => (
    <ListRow key={name} title={name} onTap={() => void opening().then(setAnswer)} />
  )
  // Several entries build Openers again, so routes can be stacked to any depth; each level exists
  // only once its row is tapped. OpenContainer has no promise to wait for and reports through
  // onClosed, which leads to the same setAnswer.
  return (
    <Page title={title} close={close}>
      <ListSection title="Over it" footer={answer === undefined ? '' : `The answer was: ${answer}`}>
        {open('Page', () =>
          navigator.push<string>((close) => <Openers title="Page" close={close} />),
        )}
        {open('Sheet', () =>
          showSheet(navigator, (close) => <Openers title="Sheet" close={close} />),
        )}
        {open('Short sheet', () => showSheet(navigator, (close) => <Short close={close} />))}
        {open('Filled sheet', () => showSnapSheet(navigator, (close) => <Filled close={close} />))}
        {open('Growing list', () => navigator.push<string>((close) => <Growing close={close} />))}
        {open('Guarded page', () => navigator.push<string>((close) => <Guarded close={close} />))}
        {open('Form', () => showFormSheet(navigator, (close) => <Short close={close} />))}
        {open('More of it', () =>
          showExtend(navigator, (close) => <Openers title="More" close={close} />, {
            asPage: false,
            allowDragBack: true,
          }),
        )}
      </ListSection>
      <ListSection title="Out of a row">
        {(['push', 'containerTransform'] as const).map((transition) => (
          <OpenContainer
            key={transition}
            transition={transition}
            closedBuilder={(open) => <ListRow title={transition} onTap={open} />}
            openBuilder={(close: Close) => <Openers title={transition} close={close} />}
            onClosed={setAnswer}
          />
        ))}
      </ListSection>
      <ListSection title="Questions">
        {questions.map((question) =>
          open(question.title, () =>
            showFloatingDialog(navigator, (close) => <Question {...question} close={close} />),
          ),
        )}
      </ListSection>
      <ListSection title="Below">
        {Array.from({ length: 20 }, (_, row) => (
          <ListRow key={row} title={`Line ${row + 1}`} />
        ))}
      </ListSection>
    </Page>
  )
}

function Short({ close }: { close: Close }) {
  // Lives as long as the page, so each new opening starts with 7890 again.
  const [port, setPort] = useState('7890')
  return (
    <Page title="Short" close={close}>
      <ListSection title="Port">
        <ListRow
          title="Mixed port"
          control={<TextField value={port} onChange={setPort} size={5} />}
        />
      </ListSection>
    </Page>
  )
}

function Filled({ close }: { close: Close }) {
  return (
    <Page title="Filled" close={close}>
      <div className="device-filling">No height of its own</div>
    </Page>
  )
}

/** Gets more rows whenever its end comes near, below chips that a mouse drags aside. */
function Growing({ close }: { close: Close }) {
  // Grows by 40 whenever the list reports that its end is near: 40, 80, 120 and so on. The title
  // shows it, and as Done answers with the title, the opener receives for instance "80 rows".
  const [count, setCount] = useState(40)
  return (
    <Page title={`${count} rows`} close={close}>
      <div className="device-chips">
        {regions.map((region) => (
          <TextButton key={region}>{region}</TextButton>
        ))}
      </div>
      <LumiraList itemCount={count} itemBuilder={rowOf} onNearEnd={() => setCount(count + 40)} />
    </Page>
  )
}

const regions = ['Tokyo', 'Singapore', 'Frankfurt', 'London', 'Los Angeles', 'Sydney', 'Toronto']
/**
 * Defined outside of the component, so the list gets the same function on every render.
 */
const rowOf = (index: number) => <ListRow title={`Row ${index + 1}`} onTap={() => {}} />

function Guarded({ close }: { close: Close }) {
  const navigator = useNavigator()
  // Asks before the page may go and resolves to true only for "Confirm"; "Cancel" and a null
  // result both keep the page. The question has no answers of its own, so this string must match
  // the default label in Question. The `close` inside the callback shadows the page's and ends
  // only the dialog.
  const mayLeave = async () => {
    const answer = await showFloatingDialog<string>(navigator, (close) => (
      <Question title="Leave?" text="What you have written is lost." close={close} />
    ))
    return answer === 'Confirm'
  }
  return (
    <PopGuard guard={mayLeave}>
      <Short close={close} />
    </PopGuard>
  )
}

/**
 * Without `close`, as on the first page, there is no leading button, and the action is a search
 * that does nothing. With it, the page gets a way back and Done.
 */
function Page({ title, close, children }: { title: string; close?: Close; children: ReactNode }) {
  const navigator = useNavigator()
  // Built on every render even if the page has no way back, since the hook inside must not be
  // called conditionally.
  const leading = {
    glyph: useIsInCompactSheet() ? Glyphs.close : Glyphs.backArrow,
    tooltip: 'Back',
    // Leaves through the navigator and hands over no answer, unlike Done, which closes with the
    // page's title.
    onPressed: () => void navigator.goBack(),
  }
  const done = { glyph: Glyphs.check, tooltip: 'Done', onPressed: () => close?.(title) }
  const item = (data: IconButtonData) => (
    <BarItemPresence kind="item">
      <AppBarActionButton data={data} />
    </BarItemPresence>
  )
  return (
    <LumiraScaffold
      bar={
        <TonalButtonTheme size="bar">
          <AppBar
            title={title}
            leading={close && item(leading)}
            actions={item(
              close ? done : { glyph: Glyphs.search, tooltip: 'Search', onPressed() {} },
            )}
          />
        </TonalButtonTheme>
      }
    >
      <div className="device-rows">{children}</div>
    </LumiraScaffold>
  )
}

/**
 * Titles serve as row names and as keys, so they must differ. Entries without answers get the two
 * defaults of Question. The last text repeats 19 characters 90 times, 1,710 in all, to show a
 * dialog with a long body.
 */
const questions = [
  { title: 'Disconnect?', text: 'Your traffic will no longer run through Tokyo 4.' },
  { title: 'Delete the profile?', text: 'Its rules and groups go too.', destructive: true },
  {
    title: 'Keep the line?',
    text: 'It is slow at the moment.',
    answers: ['Look for another line', 'Keep this line for today'],
  },
  {
    title: 'A new version is there',
    text: 'It connects faster.',
    answers: ['Later', 'Install tonight', 'Install now'],
  },
  { title: 'Terms of use', text: 'Be kind to others. '.repeat(90) },
]

interface QuestionProps {
  title: string
  text: string
  destructive?: boolean
  answers?: string[]
  close: Close
}

function Question({
  title,
  text,
  destructive,
  answers = ['Cancel', 'Confirm'],
  close,
}: QuestionProps) {
  // The text of an answer is its label, its key and the result passed to `close`, so answers
  // within one question must be unique, and rewording one changes what the opener receives.
  const actions = answers.map((answer) => (
    <TextButton key={answer} onClick={() => close(answer)}>
      {answer}
    </TextButton>
  ))
  return (
    <AlertDialog title={title} destructive={destructive} actions={actions}>
      {text}
    </AlertDialog>
  )
}
