import { useEffect, useRef, useState } from 'react'
import { DeviceError } from '../../../device/device-error.ts'
import { FilledButton, OutlinedButton, TextButton } from '../../../kit/controls/button.tsx'
import { NewerDataException } from '../../common/exceptions.ts'
import { stackTrace } from '../../common/log/compact-error.ts'
import { hideAddresses } from '../../common/log/hide-addresses.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { StartPage } from '../bare-page.tsx'
import './init-error-app.css'

interface InitErrorProps {
  error: unknown
  clearData: () => Promise<void>
  /** Closes the app, and this page's connection with it. */
  exit: () => Promise<void>
}

/** What a person sees in place of the app when its start has failed. */
export function InitErrorApp({ error, clearData, exit }: InitErrorProps) {
  const texts = useAppLocalizations()
  const message = messageOf(error)
  const stack = hideAddresses(stackTrace(error))
  const [busy, setBusy] = useState(false)
  const [notice, showNotice] = useNotice()
  const question = useRef<HTMLDialogElement>(null)

  const copyDetails = async () => {
    const report = `=== ERROR ===\n${message}\n\n=== STACK TRACE ===\n${stack}`
    try {
      await navigator.clipboard.writeText(report)
      showNotice(texts.copySuccess)
    } catch (failure) {
      showNotice(messageOf(failure))
    }
  }
  const leave = async () => {
    setBusy(true)
    await exit()
  }
  const clearAndLeave = async () => {
    setBusy(true)
    try {
      await clearData()
    } catch (failure) {
      setBusy(false)
      showNotice(texts.clearDataFailed(messageOf(failure)))
      return
    }
    await exit()
  }

  return (
    <StartPage>
      <main className="init-error">
        <svg viewBox="0 0 56 56" aria-hidden="true">
          <path d="M28 17.5v13M28 37.5v.01" />
        </svg>
        <h1>{texts.initFailed}</h1>
        <p>
          {error instanceof NewerDataException ? texts.initFailedNewerData : texts.initFailedTip}
        </p>
        <h2>{texts.errorDetails}</h2>
        <pre className="error">{message}</pre>
        <h2>{texts.stackTrace}</h2>
        <pre>{stack}</pre>
      </main>
      <footer className="init-error-actions">
        <output data-visible={notice.visible}>{notice.text}</output>
        <TextButton
          className="destructive"
          disabled={busy}
          onClick={() => question.current?.showModal()}
        >
          {texts.clearData}
        </TextButton>
        <OutlinedButton onClick={() => void copyDetails()}>{texts.copy}</OutlinedButton>
        <FilledButton disabled={busy} onClick={() => void leave()}>
          {texts.exit}
        </FilledButton>
      </footer>
      <dialog
        ref={question}
        className="init-error-question"
        closedby="any"
        aria-labelledby="clear-data"
      >
        <h2 id="clear-data">{texts.clearData}</h2>
        <p>{texts.clearDataAndExitTip}</p>
        <form method="dialog">
          <TextButton type="submit">{texts.cancel}</TextButton>
          <TextButton type="submit" className="destructive" onClick={() => void clearAndLeave()}>
            {texts.confirm}
          </TextButton>
        </form>
      </dialog>
    </StartPage>
  )
}

/** A word that fades after four seconds, each with its full time. */
function useNotice() {
  const [notice, setNotice] = useState({ text: '', visible: false })
  useEffect(() => {
    if (!notice.visible) return
    const timer = setTimeout(setNotice, 4000, { ...notice, visible: false })
    return () => clearTimeout(timer)
  }, [notice])
  return [notice, (text: string) => setNotice({ text, visible: true })] as const
}

/** The machine's failures are told in sentences; of any other the kind matters too. */
function messageOf(error: unknown): string {
  return hideAddresses(error instanceof DeviceError ? error.message : String(error))
}
