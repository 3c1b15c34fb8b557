import { useEffect, useState } from 'react';
import type { UsePaletteCommands } from '#page/lib/palette-command.ts';
import { workspaces } from '../workspaces.ts';

async function loadSources(): Promise<UsePaletteCommands[]> {
  const loads = await Promise.allSettled(workspaces.map(async ({ commands }) => commands?.()));
  return loads.flatMap((load) => {
    if (load.status === 'rejected') console.warn('Commands of a workspace failed to load', load.reason);
    return load.status === 'fulfilled' && load.value ? [load.value] : [];
  });
}

/** What the workspaces bring to the palette; it comes all at once, because each is a hook. */
export function useCommandSources(): readonly UsePaletteCommands[] | undefined {
  const [sources, setSources] = useState<readonly UsePaletteCommands[]>();
  useEffect(() => void loadSources().then(setSources), []);
  return sources;
}
