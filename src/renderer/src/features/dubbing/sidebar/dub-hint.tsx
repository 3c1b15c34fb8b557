/**
 * Shows a plain string as a small, muted paragraph.
 */
export const DubHint = ({ children }: { children: string }) => (
  <p className="text-xs text-pretty text-muted-foreground">{children}</p>
);
