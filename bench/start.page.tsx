import { createRoot } from 'react-dom/client'

createRoot(document.body).render(<main>Nothing</main>)
