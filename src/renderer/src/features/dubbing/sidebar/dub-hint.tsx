export const DubHint = ({ id, children }: { id?: string | undefined; children: string }) => (
  <p id={id} className="text-xs text-pretty text-muted-foreground">
    {children}
  </p>
);
