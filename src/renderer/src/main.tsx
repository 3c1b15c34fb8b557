import { createRoot } from 'react-dom/client';
import './styles.css';
import { App } from './app/app.tsx';

const root = document.getElementById('root');
if (root) createRoot(root).render(<App />);
