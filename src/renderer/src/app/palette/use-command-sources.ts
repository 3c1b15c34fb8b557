import { useEffect, useState } from 'react';
import { reportFailedPart } from '#page/lib/diagnostics/error-recovery.ts';
import type { UsePaletteCommands } from '#page/lib/palette-command.ts';
import { workspaces } from '../workspaces.ts';

async function loadSources(): Promise<UsePaletteCommands[]> {
  const loads = await Promise.allSettled(workspaces.map(async ({ commands }) => commands?.()));
  return loads.flatMap((load) => {
    if (load.status === 'rejected') reportFailedPart(load.reason, false);
    return load.status === 'fulfilled' && load.value ? [load.value] : [];
  });
}

/** What the workspaces bring to the palette. It comes all at once, so that no row moves under the pointer. */
export function useCommandSources(): readonly UsePaletteCommands[] | undefined {
  const [sources, setSources] = useState<readonly UsePaletteCommands[]>();
  useEffect(() => void loadSources().then(setSources), []);
  return sources;
}
