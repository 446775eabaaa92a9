/*
 * Serves the website's entrance and two legal texts that refer to each other. The links and the
 * contact section are built once, from the configured origins, and shared by the pages. With
 * `support=1` in its query the entrance turns into the live chat, which is where the help desk
 * link leads.
 */
import { page } from '../pages/frame.ts'
import { type Content, html } from '../pages/html.ts'
import { programme } from '../programme.ts'
import { chatPage } from './chat-page.ts'

/** The first page of the website, and its legal texts. */
export const websiteProgramme = programme(({ origins }) => {
  // Relative to the site, unlike the next link, so the pages contain both kinds.
  const terms = html`<a href="/zhs/protocol/">Terms of service</a>`
  // A whole URL, as the editor of a real website would write it.
  const privacy = html`<a href="${origins.website}/zhs/privacypolicy/">Privacy policy</a>`
  // The id is the target of the `#contact` link in the terms, so both have to change together.
  const contact = html`<section id="contact"><h2>Questions</h2>
    <p>Ask at the <a href="${origins.support}/zhs/?support=1">help desk</a>, or write to
    <a href="mailto:legal@${origins.domain}">legal@${origins.domain}</a>.</p></section>`
  // Takes plain text as well as ready markup, which the clause on data needs for its link.
  const clause = (title: string, text: Content) =>
    html`<section><h2>${title}</h2><p>${text}</p></section>`

  return {
    pages: {
      'GET /zhs/': ({ query }) =>
        query.get('support') === '1'
          ? chatPage('Live chat', '')
          : page(
              'Torvane VPN',
              html`<nav><a href="/#/plan">Plans</a><a href="?support=1">Live chat</a>${terms}${privacy}</nav>`,
            ),
      'GET /zhs/protocol/': () =>
        page('Terms of service', [
          html`<p class="muted">They bind nobody. <a href="#contact">Any questions?</a></p>`,
          clause('Your account', 'It is yours alone. Your plan says how many devices may use it.'),
          clause('Fair use', 'Use the lines for nothing that harms others or breaks the law.'),
          clause('Payment', 'A plan is paid in advance, and ends unless you renew it.'),
          clause('Your data', html`What we keep is told in the ${privacy}.`),
          contact,
        ]),
      'GET /zhs/privacypolicy/': () =>
        page('Privacy policy', [
          html`<p class="muted">It is part of the ${terms}.</p>`,
          clause(
            'What we keep',
            'Your e-mail address, your devices, your orders, and how much traffic you have used.',
          ),
          clause('What we don’t', 'The sites that you visit, and whatever you send there.'),
          clause('Where', 'In one file on this machine, which only you can read.'),
          contact,
        ]),
    },
  }
})
