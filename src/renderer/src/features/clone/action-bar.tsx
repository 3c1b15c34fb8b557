import type { ComponentType } from 'react';
import type { EngineSetup } from '#page/lib/engines/use-engine-setup.ts';

/** The composer: everything that shapes the next take, and the one button that makes it. */
export const ActionBar: ComponentType<{ setup?: EngineSetup }> = () => null;
