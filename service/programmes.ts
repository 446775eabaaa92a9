import { accountPagesProgramme } from './account-pages.ts'
import { agentProgramme } from './agent/programme.ts'
import { channelsProgramme } from './channels.ts'
import { computerProgramme } from './computer.ts'
import { devicesProgramme } from './devices.ts'
import { googleProgramme } from './google.ts'
import { chatProgramme } from './help/chat.ts'
import { consoleProgramme } from './help/console.ts'
import { websiteProgramme } from './help/website.ts'
import { invitationsProgramme } from './invitations/programme.ts'
import { linesProgramme } from './lines/programme.ts'
import { mailProgramme } from './mail.ts'
import { membershipProgramme } from './membership.ts'
import { noticesProgramme } from './notices/programme.ts'
import type { Programme } from './programme.ts'
import { qrSignInProgramme } from './qr-sign-in.ts'
import { signInProgramme } from './sign-in.ts'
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
