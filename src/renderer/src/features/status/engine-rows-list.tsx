/*
 * Lists the engine rows and holds which family is unfolded.
 */
import { useState } from 'react';
import type { ModelFamily } from '#shared/wire/models.ts';
import { EngineRow } from './engine-row.tsx';
import type { EngineStatusRow } from './engine-state.ts';

interface EngineRowsProps {
  rows: readonly EngineStatusRow[];
  level: 'models' | 'details';
  online: boolean;
}

/** One row is open at most. */
export function EngineRows({ rows, level, online }: EngineRowsProps) {
  // One family is kept instead of a flag per row, so opening a second row closes the first. Speech
  // starts unfolded; clicking the open row sets null and closes all.
  const [opened, setOpened] = useState<ModelFamily | null>('tts');
  return (
    <ul className="grid grid-cols-[minmax(0,1fr)] gap-0.5">
      {rows.map((row) => (
        <EngineRow
          key={row.family}
          row={row}
          level={level}
          online={online}
          open={row.family === opened}
          onToggle={() => setOpened(row.family === opened ? null : row.family)}
        />
      ))}
    </ul>
  );
}
