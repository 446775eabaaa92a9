/*
 * Builds both the app's list of channels and the pages behind it from one array. Each id makes the
 * advertised URL as well as the route, so the two can't drift apart.
 */
import { page } from '../pages/frame.ts'
import { html } from '../pages/html.ts'
import { programme } from '../programme.ts'

/**
 * A new entry is listed and served without further changes, but its id has to be unique, or the
 * later page replaces the earlier one under the same route.
 */
const channels = [
  {
    id: 'news',
    icon: 'globe',
    title: 'News',
    description: 'New lines and planned work',
    content: html`<p>Zurich and Dubai have opened for the plan Ultimate.</p>
      <p>Work goes on at the lines in Mumbai and Toronto. Please choose another for now.</p>`,
  },
  {
    id: 'guide',
    icon: 'docs',
    title: 'Guide',
    description: 'From signing in to your first connection',
    content: html`<ol>
      <li>Sign in, or register for the free plan.</li>
      <li>Pick a line, or leave the choice to the app.</li>
      <li>Press Connect.</li>
    </ol>`,
  },
]

/** Pages of the service that the app lists, such as news and a guide. */
export const channelsProgramme = programme(({ origins }) => ({
  publicConfig: () => ({
    about_channels: channels.map(({ id, icon, title, description }) => ({
      id,
      icon,
      title,
      description,
      enabled: true,
      url: `${origins.website}/zhs/${id}/`,
    })),
  }),
  pages: Object.fromEntries(
    channels.map(({ id, title, content }) => [`GET /zhs/${id}/`, () => page(title, content)]),
  ),
}))
