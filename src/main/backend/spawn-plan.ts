import { existsSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import * as v from 'valibot';
import { valueIn } from '#shared/utils/parse-record.ts';
import { readAs } from '#shared/utils/stored.ts';
import { runtimePython } from './runtime-layout.ts';

export const UVICORN_ARGS = ['uvicorn', 'main:app', '--app-dir', 'backend', '--host', '127.0.0.1'];

export interface LaunchCommand {
  argv: string[];
  cwd: string;
}
export type SpawnPlan = LaunchCommand | { error: string };

/** `KESTRANE_BACKEND_CMD`: a JSON array, so that paths may hold blanks, or words between blanks. */
export function parseBackendCmdOverride(raw: string | undefined): string[] | undefined {
  const text = raw?.trim();
  if (!text) return undefined;
  const words = text.startsWith('[') ? readAs(v.array(v.string()), valueIn(text)) : text.split(/\s+/);
  return words?.[0]?.trim() ? words : undefined;
}

/** The folder with the backend's sources: this one or one of five above it, else the application's parent. */
export function backendRoot(appFolder: string): string {
  let folder = appFolder;
  for (let steps = 0; steps <= 5; steps++) {
    if (existsSync(join(folder, 'backend/main.py')) && existsSync(join(folder, 'pyproject.toml'))) return folder;
    if (dirname(folder) === folder) break;
    folder = dirname(folder);
  }
  return dirname(appFolder);
}

/** Starts the backend with the interpreter of the project that holds it. */
export const projectCommand = (project: string, port: number, platform: NodeJS.Platform): LaunchCommand => ({
  argv: [runtimePython(project, platform), '-m', ...UVICORN_ARGS, '--port', String(port)],
  cwd: project,
});

/** How to start the backend, or why that is impossible. A command that was named wins. */
export function resolveSpawnPlan(
  port: number,
  root: string,
  override: string[] | undefined,
  platform: NodeJS.Platform,
): SpawnPlan {
  // No port among the arguments: such a command reads it from its environment.
  if (override) return { argv: override, cwd: root };
  const interpreter = runtimePython(root, platform);
  if (existsSync(interpreter)) return projectCommand(root, port, platform);
  return {
    error:
      `The Python environment in ${root} is missing (no ${relative(root, interpreter)}). ` +
      'Start Ondrelle with "npm start", which brings a speech backend of its own, ' +
      'or name the command of another one in KESTRANE_BACKEND_CMD.',
  };
}
