/*
 * Lays out sample cards in their variants. Two of them form an exclusive choice through one shared
 * piece of state, and another carries a switch with a state of its own.
 */
import { useState } from 'react'
import { Card } from '../../controls/card.tsx'
import { Switch } from '../../controls/switch.tsx'
import { GlyphIcon } from '../../glyphs/glyph-icon.tsx'
import { Glyphs } from '../../glyphs/glyphs.ts'
import './cards.css'

/** Every kind of card. On Android a press sparkles. */
export function Cards() {
  // Holds the name of the chosen card, which each card compares with its own: a press on Monthly
  // deselects Yearly in the same render.
  const [plan, setPlan] = useState('Yearly')
  const [renews, setRenews] = useState(true)
  const icon = <GlyphIcon glyph={Glyphs.clipboard} />
  return (
    <div className="cards">
      {['Monthly', 'Yearly'].map((name) => (
        <Card key={name} selected={name === plan} fillsWhenSelected onPressed={() => setPlan(name)}>
          {icon} {name}
        </Card>
      ))}
      <Card onPressed={() => {}}>
        With a control
        <Switch aria-label="Renew" value={renews} onChange={setRenews} />
      </Card>
      <Card error onPressed={() => {}}>
        {icon} Something is wrong
      </Card>
      <Card>{icon} Without an action</Card>
      <Card passive radius={24}>
        Passive
        <Card onPressed={() => {}}>One level up</Card>
      </Card>
    </div>
  )
}
