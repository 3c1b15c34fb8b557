import type { ReactNode } from 'react';

/** What keeps a typed value from working as it stands, below its field or name. */
export const FieldWarning = ({ children }: { children: ReactNode }) => (
  <output className="block basis-full text-xs text-warning-foreground empty:hidden">{children}</output>
);
