import { seedEmail } from './accounts.ts'
import { programme, textOf, wrongField } from './programme.ts'

/** The codes with which people invite their friends. */
export const invitationsProgramme = programme(({ keep, news }) => {
  const { codes } = keep('invitations', { codes: [{ code: 'FRIEND', email: seedEmail('demo') }] })
  news.on('registering', (sent) => {
    const typed = textOf(sent.invite_code).trim().toUpperCase()
    // The app sends the code of a link also when the field was emptied: a refusal would lock the person out.
    if (typed === '' || sent.invite_source === 'global') return
    if (codes.some(({ code }) => code === typed)) return
    throw wrongField('invite_code', 'INVITE_CODE_INVALID', 'There is no such invitation code.')
  })
  return { codes, operations: {} }
})
