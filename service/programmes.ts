import { agentProgramme } from './agent/programme.ts'
import { channelsProgramme } from './help/channels.ts'
import { chatProgramme } from './help/chat.ts'
import { consoleProgramme } from './help/console.ts'
import { websiteProgramme } from './help/website.ts'
import { invitationsProgramme } from './invitations/programme.ts'
import { linesProgramme } from './lines/programme.ts'
import { membershipProgramme } from './membership/programme.ts'
import { noticesProgramme } from './notices/programme.ts'
import type { Programme } from './programme.ts'
import { accountPagesProgramme } from './sign-in/account-pages.ts'
import { computerProgramme } from './sign-in/computer.ts'
import { devicesProgramme } from './sign-in/devices.ts'
import { googleProgramme } from './sign-in/google.ts'
import { mailProgramme } from './sign-in/mail.ts'
import { signInProgramme } from './sign-in/programme.ts'
import { qrSignInProgramme } from './sign-in/qr.ts'
import { storeProgramme } from './store/programme.ts'
import { updatesProgramme } from './updates.ts'

/** All that the service offers, in the order of the back office. */
export const programmes: readonly Programme[] = [
  membershipProgramme,
  mailProgramme,
  signInProgramme,
  accountPagesProgramme,
  googleProgramme,
  invitationsProgramme,
  agentProgramme,
  storeProgramme,
  noticesProgramme,
  devicesProgramme,
  qrSignInProgramme,
  computerProgramme,
  linesProgramme,
  chatProgramme,
  consoleProgramme,
  websiteProgramme,
  channelsProgramme,
  updatesProgramme,
]
