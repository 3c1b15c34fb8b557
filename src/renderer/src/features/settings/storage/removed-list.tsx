import { fmtBytes } from '#page/lib/format/bytes.ts';

interface RemovedListProps {
  /** Without a size where there is nothing on the disk to measure. */
  entries: readonly { key: string; label: string; bytes?: number | undefined }[];
}

/** In the question before a removal: all that will go. */
export function RemovedList({ entries }: RemovedListProps) {
  return (
    <ul className="max-h-56 overflow-y-auto rounded-md border bg-card px-3 py-1.5 text-xs">
      {entries.map(({ key, label, bytes }) => (
        <li key={key} className="flex justify-between gap-4 py-1">
          <span>{label}</span>
          {bytes !== undefined && <bdi className="text-muted-foreground tabular-nums">{fmtBytes(bytes)}</bdi>}
        </li>
      ))}
    </ul>
  );
}
