import { type FormEvent, type ReactNode, useState } from 'react'
import { IconButton } from '../../../kit/controls/icon-button.tsx'
import { TonalButtonTheme } from '../../../kit/controls/tonal-button.tsx'
import { GlyphIcon } from '../../../kit/glyphs/glyph-icon.tsx'
import { Glyphs } from '../../../kit/glyphs/glyphs.ts'
import { TextField, type TextFieldProps } from '../../../kit/input/text-field.tsx'
import { ListRow } from '../../../kit/lists/list-row.tsx'
import { useRoute } from '../../../kit/routes/route-context.ts'
import { AppBar } from '../../../kit/shell/app-bar.tsx'
import { AppBarActionButton } from '../../../kit/shell/app-bar-action-button.tsx'
import { LumiraScaffold } from '../../../kit/shell/scaffold.tsx'
import { useAppLocalizations } from '../../texts/use-app-localizations.ts'
import { AppGlyphs } from '../app-glyphs.ts'
import './form-page.css'
import '../text.css'

interface FormPageProps {
  title: string
  /** Why it can't be saved. */
  errorText?: string | null
  onSave: () => void
  children: ReactNode
}

/** A few rows to fill in, for a form sheet. */
export function FormPage({ title, errorText, onSave, children }: FormPageProps) {
  const texts = useAppLocalizations()
  const { route } = useRoute()
  const close = {
    glyph: Glyphs.close,
    tooltip: texts.close,
    onPressed: () => void route.goBack(),
  }
  const submit = (event: FormEvent) => {
    event.preventDefault()
    onSave()
  }
  return (
    <form className="form-page" noValidate autoComplete="off" onSubmit={submit}>
      <LumiraScaffold
        bar={
          <TonalButtonTheme size="bar">
            <AppBar
              title={title}
              titleStyle="headline"
              leading={<AppBarActionButton data={close} />}
              actions={
                <IconButton type="submit" tooltip={texts.save}>
                  <GlyphIcon glyph={Glyphs.check} />
                </IconButton>
              }
            />
          </TonalButtonTheme>
        }
      >
        <div className="fields">
          {errorText && (
            <p className="failure" role="alert">
              <GlyphIcon glyph={AppGlyphs.alert} size={20} />
              {errorText}
            </p>
          )}
          {children}
        </div>
      </LumiraScaffold>
    </form>
  )
}

interface FormRowProps extends Omit<TextFieldProps, 'errorText'> {
  title: string
  /** Whether what it holds can't be saved. */
  hasError?: boolean
}

export function FormRow({ title, hasError, ...field }: FormRowProps) {
  return (
    <ListRow
      title={title}
      error={hasError}
      control={<TextField aria-label={title} aria-invalid={hasError} {...field} />}
    />
  )
}

/** Shows what is written in it only on demand. */
export function SecretFormRow(props: FormRowProps) {
  const texts = useAppLocalizations()
  const [isShown, setIsShown] = useState(false)
  return (
    <FormRow
      type={isShown ? 'text' : 'password'}
      autoComplete="new-password"
      spellCheck={false}
      suffixIcon={
        <IconButton
          tooltip={isShown ? texts.hidePassword : texts.showPassword}
          onClick={() => setIsShown(!isShown)}
        >
          <GlyphIcon glyph={isShown ? AppGlyphs.hidden : AppGlyphs.eye} size={20} />
        </IconButton>
      }
      {...props}
    />
  )
}
