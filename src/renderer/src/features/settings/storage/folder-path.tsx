/** A folder in one line; the pointer shows it whole. What is too long loses its middle: the last name tells the most. */
export function FolderPath({ path }: { path: string }) {
  const end = Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\'), 0);
  return (
    <p
      dir="ltr"
      className="flex text-page-start font-mono whitespace-pre select-all rtl:justify-end"
      title={path}
      onCopy={(event) => {
        // The two halves would be copied as two lines.
        event.clipboardData.setData('text/plain', path);
        event.preventDefault();
      }}
    >
      <span className="truncate">{path.slice(0, end)}</span>
      <span className="max-w-3/4 shrink-0 truncate">{path.slice(end)}</span>
    </p>
  );
}
