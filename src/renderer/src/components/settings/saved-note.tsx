import { Check } from 'lucide-react';
import type { ReactNode } from 'react';

/** Says that a setting was saved. It belongs beside the title of the row, where nothing has to make room for it. */
export const SavedNote = ({ children }: { children: ReactNode }) =>
  children && (
    <output className="flex items-center gap-1 text-xs text-muted-foreground [&>svg]:size-3.5 [&>svg]:text-success">
      <Check aria-hidden />
      {children}
    </output>
  );
