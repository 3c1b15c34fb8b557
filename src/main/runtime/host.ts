import type { ToolHost } from '#main/backend/tool-paths.ts';

/** The machine that a runtime is made for. Tests name another one, to see what would happen there. */
export interface RuntimeHost extends ToolHost {
  arch: string;
}
