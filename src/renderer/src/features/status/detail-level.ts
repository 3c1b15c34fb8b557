import { useState } from 'react';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';

/** How much the navigation's foot tells of the engines: nothing by itself, each one's model, or everything. */
export const engineDetailLevels = ['simple', 'models', 'details'] as const;
export type EngineDetailLevel = (typeof engineDetailLevels)[number];

const KEY = 'ondrelle.engine-detail-level';

export function useEngineDetailLevel() {
  const [level, setLevel] = useState<EngineDetailLevel>(
    () => engineDetailLevels.find((known) => known === readStored(KEY)) ?? 'simple',
  );
  const chooseLevel = (next: EngineDetailLevel) => {
    setLevel(next);
    writeStored(KEY, next);
  };
  return { level, chooseLevel };
}
