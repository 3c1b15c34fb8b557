import { Check } from 'lucide-react';
import type { ReactNode } from 'react';

/** Says that a setting was saved. It belongs before the button that saves: there nothing has to make room for it. */
export const SavedNote = ({ children }: { children: ReactNode }) => (
  <output className="flex items-center gap-1 text-xs text-muted-foreground empty:-me-2 [&>svg]:size-3.5 [&>svg]:text-success">
    {children && (
      <>
        <Check aria-hidden />
        {children}
      </>
    )}
  </output>
);
