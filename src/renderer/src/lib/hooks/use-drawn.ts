import { useEffect, useState } from 'react';
import { afterDrawing } from '../after-drawing.ts';

/** Turns true once the browser has drawn what came with the component: for what may show a moment after it. */
export function useDrawn(): boolean {
  const [drawn, setDrawn] = useState(false);
  useEffect(() => afterDrawing(() => setDrawn(true)), []);
  return drawn;
}
