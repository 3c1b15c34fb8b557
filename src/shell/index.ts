import type { Shell, ShellOptions } from './port.ts';

export type * from './port.ts';

export function createShell(options: ShellOptions): Shell {
  throw new Error(`No desktop shell for ${options.name} yet`);
}
