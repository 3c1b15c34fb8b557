import { ArrowRight } from 'lucide-react';

/** From one thing to the next, the way the page runs. */
export const TurningArrow = () => <ArrowRight aria-label="→" className="turns size-3.5 text-icon-muted" />;
