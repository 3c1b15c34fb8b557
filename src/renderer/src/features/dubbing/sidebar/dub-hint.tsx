/** Help on one line; all of it shows under the pointer. */
export const DubHint = ({ id, children }: { id?: string | undefined; children: string }) => (
  <p id={id} title={children} className="truncate text-xs text-muted-foreground">
    {children}
  </p>
);
