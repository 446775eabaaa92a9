/*
 * Lets a person enter the address and sign-in data of their exit proxy. The fields keep their own
 * texts, which are joined into one config on each render and checked by `issue`. Its answer
 * selects both the message and the fields to mark. Problems stay hidden until the first attempt to
 * save and then follow the typing.
 */
import { useState } from 'react'
import { accountEmailProvider } from '../../account/session/signed-in.ts'
import { issue, type Socks5ChainConfig } from '../../core/socks5-chain-config.ts'
import { FormPage, FormRow, SecretFormRow } from '../../elements/pages/form-page.tsx'
import { SimpleSection } from '../../elements/pages/section.tsx'
import { useProvider } from '../../state/container/use-provider.ts'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { socks5ChainAllowedProvider } from './chain.ts'

interface Socks5ChainFormProps {
  config: Socks5ChainConfig
  /** The account that the exit proxy belongs to. */
  email: string | null
  /** Receives the entered settings, enabled. */
  onDone: (config: Socks5ChainConfig) => void
}

export function Socks5ChainForm({ config, email, onDone }: Socks5ChainFormProps) {
  const texts = useAppLocalizations()
  // The form is tied to the account it was opened for, and locks if another one is signed in by
  // now.
  const isTheirs = useProvider(accountEmailProvider) === email
  // The hook has to come first: behind `isTheirs &&` it would be skipped on some renders, which
  // React does not allow.
  const isAllowed = useProvider(socks5ChainAllowedProvider) && isTheirs
  const [host, setHost] = useState(config.host)
  // Kept as text so that the field can be emptied while typing. An empty field becomes 0 below,
  // which is outside the range from 1 to 65535.
  const [port, setPort] = useState(`${config.port}`)
  const [username, setUsername] = useState(config.username)
  const [password, setPassword] = useState(config.password)
  const [wasSubmitted, setWasSubmitted] = useState(false)

  // Saving the form also switches the exit on, whatever `config` said. The host is trimmed, so "
  // ::1 " becomes "::1", but the username and password stay as typed, since spaces can belong to
  // them.
  const entered = { enabled: true, host: host.trim(), port: Number(port), username, password }
  const problem = issue(entered)
  const shown = wasSubmitted ? problem : null
  // The keys match what `issue` can answer; "authentication" marks both the username and the
  // password.
  const explanations = {
    host: texts.socks5ChainInvalidHost,
    port: texts.portRangeTip(texts.port),
    authentication: texts.socks5ChainInvalidAuth,
  }
  // While the form is locked, saving passes nothing on, and the locked text takes precedence over
  // any problem with the fields.
  const save = () => {
    if (isAllowed && problem === null) onDone(entered)
    else setWasSubmitted(true)
  }
  return (
    <FormPage
      title={texts.socks5ChainEndpoint}
      errorText={isAllowed ? shown && explanations[shown] : texts.socks5ChainLocked}
      onSave={save}
    >
      <SimpleSection
        footnote={`${texts.socks5ChainProtocolHint}\n${texts.socks5ChainAuthenticationHint}`}
      >
        <FormRow
          title={texts.host}
          aria-description={texts.socks5ChainProtocolHint}
          enterKeyHint="next"
          placeholder={texts.required}
          inputMode="url"
          autoCapitalize="off"
          spellCheck={false}
          value={host}
          hasError={shown === 'host'}
          onChange={setHost}
        />
        <FormRow
          title={texts.port}
          enterKeyHint="next"
          inputMode="numeric"
          filter={(text) => text.replace(/\D/g, '')}
          value={port}
          hasError={shown === 'port'}
          onChange={setPort}
        />
        <FormRow
          title={texts.username}
          aria-description={texts.socks5ChainAuthenticationHint}
          enterKeyHint="next"
          placeholder={texts.optional}
          autoCapitalize="off"
          spellCheck={false}
          value={username}
          hasError={shown === 'authentication'}
          onChange={setUsername}
        />
        <SecretFormRow
          title={texts.password}
          enterKeyHint="done"
          placeholder={texts.optional}
          value={password}
          hasError={shown === 'authentication'}
          onChange={setPassword}
        />
      </SimpleSection>
    </FormPage>
  )
}
