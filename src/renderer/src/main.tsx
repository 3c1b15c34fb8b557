import { createRoot } from 'react-dom/client';
import './styles.css';
// Applied to the page before anything is drawn.
import '#page/lib/theme/appearance.ts';
import '#page/lib/theme/theme.ts';
import { App } from './app/app.tsx';

const root = document.getElementById('root');
if (import.meta.env.DEV && root && location.hash === '#/kit') {
  const { KitPage } = await import('./app/kit/kit-page.tsx');
  createRoot(root).render(<KitPage />);
} else if (root) {
  createRoot(root).render(<App />);
}
