/** A folder in one line; the pointer shows it whole. */
export function FolderPath({ path }: { path: string }) {
  return (
    <p dir="ltr" className="truncate text-page-start font-mono" title={path}>
      {path}
    </p>
  );
}
