import { memo, useCallback, useLayoutEffect, useState } from 'react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import type { PaletteCommand, UsePaletteCommands } from '#page/lib/palette-command.ts';

interface CollectorProps {
  useCommands: UsePaletteCommands;
  onCommands: (source: UsePaletteCommands, commands: readonly PaletteCommand[]) => void;
}

/** Draws nothing. It must not be drawn again for what it hands up: a source gives new commands each time. */
const Collector = memo(function Collector({ useCommands, onCommands }: CollectorProps) {
  const commands = useCommands();
  useLayoutEffect(() => onCommands(useCommands, commands), [useCommands, onCommands, commands]);
  useLayoutEffect(() => () => onCommands(useCommands, []), [useCommands, onCommands]);
  return null;
});

/** What each source offers at the moment. One that fails takes only its own commands along. */
export function useSourceCommands(sources: readonly UsePaletteCommands[]) {
  const [bySource, setBySource] = useState<ReadonlyMap<UsePaletteCommands, readonly PaletteCommand[]>>(new Map());
  const onCommands = useCallback<CollectorProps['onCommands']>(
    (source, commands) => setBySource((current) => new Map(current).set(source, commands)),
    [],
  );
  return {
    /** To be drawn beside the list. */
    collectors: sources.map((useCommands, row) => (
      <LazyBoundary key={row} fallback={null}>
        <Collector useCommands={useCommands} onCommands={onCommands} />
      </LazyBoundary>
    )),
    commands: sources.flatMap((source) => bySource.get(source) ?? []),
  };
}
