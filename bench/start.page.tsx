/*
 * Renders one word with React and logs "shown" after mounting.
 */
import { useEffect } from 'react'
import { createRoot } from 'react-dom/client'

function EmptyPage() {
  useEffect(() => console.info('shown'))
  return <main>Nothing</main>
}

createRoot(document.body).render(<EmptyPage />)
