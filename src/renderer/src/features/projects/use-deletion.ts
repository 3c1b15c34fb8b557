import { useRef, useState } from 'react';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { deleteRow } from './change-rows.ts';
import type { LibraryRow } from './library-rows.ts';

const CHANGED = [
  queryKeys.projects,
  queryKeys.longformProjects,
  queryKeys.profiles,
  queryKeys.history,
  queryKeys.exportHistory,
  queryKeys.longformJobs,
  queryKeys.batchJobLists,
];

export interface Deletion {
  open: boolean;
  /** Those that are asked about; after a failure those that are left. */
  rows: readonly LibraryRow[];
  busy: boolean;
  /** A line for each row that could not be deleted. */
  failure: string | null;
  /** How many went the last time; null before. */
  deleted: number | null;
  ask: (rows: readonly LibraryRow[]) => void;
  confirm: () => Promise<void>;
  cancel: () => void;
}

/** Deletes rows one after the other. One that fails stops none of the others. */
export function useDeletion(onDeleted: (keys: ReadonlySet<string>) => void): Deletion {
  const [open, setOpen] = useState(false);
  const [rows, setRows] = useState<readonly LibraryRow[]>([]);
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<string | null>(null);
  const [deleted, setDeleted] = useState<number | null>(null);
  const working = useRef(false);

  async function confirm() {
    if (working.current || rows.length === 0) return;
    working.current = true;
    setBusy(true);
    setFailure(null);
    const gone = new Set<string>();
    const failures: string[] = [];
    for (const row of rows) {
      try {
        await deleteRow(row);
        gone.add(row.key);
      } catch (error) {
        failures.push(`${row.name}: ${describeError(error)}`);
      }
    }
    onDeleted(gone);
    setDeleted(gone.size);
    // A question that is done goes as it was.
    if (failures.length > 0) setRows(rows.filter(({ key }) => !gone.has(key)));
    else setOpen(false);
    setFailure(failures.join('\n') || null);
    await Promise.all(CHANGED.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    working.current = false;
    setBusy(false);
  }
  return {
    open,
    rows,
    busy,
    failure,
    deleted,
    confirm,
    ask: (asked) => {
      setFailure(null);
      setRows(asked);
      setOpen(asked.length > 0);
    },
    cancel: () => setOpen(false),
  };
}
