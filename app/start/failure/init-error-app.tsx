/*
 * Shows a failed start and the ways out of it. InitErrorApp sets up the surroundings that the
 * kit's dialogs and buttons need, InitErrorScreen turns the error into advice, message and stack
 * trace, and WaysOut offers to clear the data, copy the report or exit. The kind of error decides
 * both the advice and whether clearing is offered. Clearing goes through a confirmation and ends
 * with an exit; if it fails, the screen stays usable and gives the reason.
 */
import { useEffect, useState } from 'react'
import { DeviceError } from '../../../device/device-error.ts'
import type { DeviceFacts } from '../../../device/system.ts'
import { BannerQueue } from '../../../kit/banners/banner-queue.ts'
import { FilledButton, OutlinedButton, TextButton } from '../../../kit/controls/button.tsx'
import { ButtonRef, elasticPress } from '../../../kit/controls/press/elastic-press.ts'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { SelectableText } from '../../../kit/input/selectable-text.tsx'
import { BaseNavigator } from '../../../kit/routes/base-navigator.tsx'
import { Navigator } from '../../../kit/routes/navigator.tsx'
import { useNavigator } from '../../../kit/routes/route-context.ts'
import { LumiraApp } from '../../../kit/shell/lumira-app.tsx'
import { NewerDataException, PlatformConfigOptionException } from '../../common/exceptions.ts'
import { stackTrace } from '../../common/log/compact-error.ts'
import { hideAddresses } from '../../common/log/hide-addresses.ts'
import { AppGlyphs } from '../../elements/app-glyphs.ts'
import { showMessage } from '../../elements/messages/show-message.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { useStartTheme } from './start-theme.ts'
import './start-page.css'
import './init-error-app.css'

interface InitErrorProps {
  error: unknown
  clearData: () => Promise<void>
  /** Closes the host, and with it this page's connection. */
  exit: () => Promise<void>
}

interface InitErrorAppProps extends InitErrorProps {
  /** Finds out whether this is a television, if the host still answers. */
  askFacts?: () => Promise<Pick<DeviceFacts, 'isTelevision'>>
}

/** Replaces the app when its start has failed. It doesn't use the state, which may not exist. */
export function InitErrorApp({ askFacts, ...props }: InitErrorAppProps) {
  // Made in the initializer of useState, so that drawing again keeps the same navigator and with
  // it an open dialog.
  const [navigator] = useState(() => new BaseNavigator())
  const [banners] = useState(() => new BannerQueue())
  // Taken as false until the host answers, so the error is shown without waiting for a host that
  // may be gone.
  const [isTelevision, setIsTelevision] = useState(false)
  // Asks again whenever askFacts is another function, so the caller should pass a stable one. If
  // the question fails, the error goes to the page's error event and the screen stays as it is.
  useEffect(() => {
    askFacts?.().then((facts) => setIsTelevision(facts.isTelevision), reportError)
  }, [askFacts])
  return (
    <LumiraApp
      theme={useStartTheme()}
      texts={useAppLocalizations()}
      banners={banners}
      remoteFocus={isTelevision}
      isMobile
    >
      <Navigator navigator={navigator}>
        <InitErrorScreen {...props} />
      </Navigator>
    </LumiraApp>
  )
}

function InitErrorScreen({ error, clearData, exit }: InitErrorProps) {
  const texts = useAppLocalizations()
  const message = messageOf(error)
  // The trace is cleared of addresses here, as messageOf does for the message, because both are
  // shown and also copied into the report.
  const stack = hideAddresses(stackTrace(error))
  return (
    <div className="start-page">
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- Keys scroll only what has the focus. */}
      <main className="init-error" tabIndex={0} aria-label={texts.initFailed}>
        <span className="sign">
          <GlyphIcon glyph={AppGlyphs.warning} size={28} />
        </span>
        <h1>{texts.initFailed}</h1>
        <p>{texts[adviceFor(error)]}</p>
        <h2>{texts.errorDetails}</h2>
        <pre className="error">
          <SelectableText>{message}</SelectableText>
        </pre>
        <h2>{texts.stackTrace}</h2>
        <pre>
          <SelectableText>{stack}</SelectableText>
        </pre>
      </main>
      <WaysOut
        report={`=== ERROR ===\n${message}\n\n=== STACK TRACE ===\n${stack}`}
        clearData={error instanceof PlatformConfigOptionException ? undefined : clearData}
        exit={exit}
      />
    </div>
  )
}

interface WaysOutProps {
  report: string
  /** Deletes the app's data; undefined if that can't help. */
  clearData: (() => Promise<void>) | undefined
  exit: () => Promise<void>
}

function WaysOut({ report, clearData, exit }: WaysOutProps) {
  // The notice and the busy state live here, so a change of either doesn't draw the long error
  // text again.
  const texts = useAppLocalizations()
  const pages = useNavigator()
  // Disables clearing and exiting while one of them runs. Copying stays possible throughout.
  const [busy, setBusy] = useState(false)
  const [notice, showNotice] = useNotice()

  const copyDetails = async () => {
    try {
      await navigator.clipboard.writeText(report)
      showNotice(texts.copySuccess)
    } catch (failure) {
      // The clipboard may refuse, for example without permission, and the reason then takes the
      // place of the success notice.
      showNotice(messageOf(failure))
    }
  }
  const leave = async () => {
    // Set before the wait and not reset, since a successful exit ends the connection and leaves
    // nothing more to do here.
    setBusy(true)
    await exit()
  }
  const clearAndLeave = async () => {
    const agrees = await showMessage(pages, {
      title: texts.clearData,
      text: texts.clearDataAndExitTip,
      confirmText: texts.confirm,
      cancelText: texts.cancel,
      destructive: true,
    })
    // Nothing has been touched up to here, so cancelling leaves the buttons enabled.
    if (!agrees) return
    setBusy(true)
    try {
      await clearData?.()
    } catch (failure) {
      setBusy(false)
      showNotice(texts.clearDataFailed(messageOf(failure)))
      // Without this return, the app would exit and the person would never read why the data is
      // still there.
      return
    }
    // Reached only after the clearing succeeded. The app that failed to start doesn't go on; the
    // next start begins with empty data.
    await exit()
  }
  return (
    <footer className="init-error-actions">
      <output data-visible={notice.visible}>{notice.text}</output>
      <ButtonRef value={elasticPress}>
        {clearData && (
          <TextButton
            className="destructive"
            icon={<GlyphIcon glyph={AppGlyphs.broom} />}
            disabled={busy}
            onClick={() => void clearAndLeave()}
          >
            {texts.clearData}
          </TextButton>
        )}
        <OutlinedButton icon={<GlyphIcon glyph={Glyphs.copy} />} onClick={() => void copyDetails()}>
          {texts.copy}
        </OutlinedButton>
        <FilledButton disabled={busy} onClick={() => void leave()}>
          {texts.exit}
        </FilledButton>
      </ButtonRef>
    </footer>
  )
}

/** A short text that disappears after four seconds. A new text restarts the time. */
function useNotice() {
  const [notice, setNotice] = useState({ text: '', visible: false })
  useEffect(() => {
    // Hiding sets a new notice too, which runs this effect again; it stops here instead of
    // starting another timer.
    if (!notice.visible) return
    // The timer passes its third argument to setNotice. The text is kept and only the visibility
    // changes, so the line doesn't go blank at the moment it is hidden.
    const timer = setTimeout(setNotice, 4000, { ...notice, visible: false })
    // Stops the old timer when a new notice comes. A text shown after 3 seconds thus gets its full
    // 4, not the remaining 1.
    return () => clearTimeout(timer)
  }, [notice])
  // Each call makes a new object, so even the same text shown twice restarts the time.
  return [notice, (text: string) => setNotice({ text, visible: true })] as const
}

/** Advises to clear the data only where that can help. */
function adviceFor(error: unknown) {
  // Returns the name of a text, not the text itself, so the screen can look it up in the current
  // language. The two exceptions have their own remedy and are checked first.
  if (error instanceof PlatformConfigOptionException) return 'initFailedPlatformConfig'
  if (error instanceof NewerDataException) return 'initFailedNewerData'
  if (!(error instanceof DeviceError)) return 'initFailedTip'
  // Checked before the kind, because a login store that can't be read needs unlocking whatever
  // kind the error has.
  if (error.code === 'unreadable') return 'initFailedUnreadableLogins'
  // Database errors don't have the kind 'file-system', so their message decides. 'database is
  // locked' with the kind 'other' leads to initFailedDataAccess, while an unknown message of that
  // kind leads to initFailedTip.
  const isBarred = error.kind === 'file-system' || barredDatabase.test(error.message)
  return isBarred ? 'initFailedDataAccess' : 'initFailedTip'
}

/** SQLite's messages when it can't use its file now. They say nothing against the data in it. */
const barredDatabase =
  /^(database( table)? is locked|database or disk is full|disk I\/O error|unable to open database file|attempt to write a readonly database)/

/** The device's errors have readable messages. For any other, the error's name is included. */
function messageOf(error: unknown): string {
  // A TypeError with the message 'no core' becomes 'TypeError: no core', while a DeviceError with
  // 'The disk is full.' gives just that sentence. Thrown values that aren't errors are turned into
  // text as well.
  return hideAddresses(error instanceof DeviceError ? error.message : String(error))
}
