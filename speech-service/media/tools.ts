import { delimiter, dirname, join } from 'node:path';
import { mayRun } from '#node/programs/may-run.ts';
import type { MediaTool } from '#shared/wire/machine.ts';
import { Refusal } from '../refusal.ts';
import type { ToolChoices } from '../state/choices.ts';
import { phrase, sayPhrase } from '../texts.ts';

/** Where a program comes from: with the application, from the system, or from the user. */
export type ToolOrigin = 'bundled' | 'system' | 'custom';

const ENDING = process.platform === 'win32' ? '.exe' : '';

let choices: ToolChoices = {};

/** Holds for all work that begins from now on. */
export const chooseTools = (chosen: ToolChoices = {}): void => void (choices = chosen);

/** A program of the system, by its name. */
export const findProgram = (name: string): string | undefined =>
  (process.env['PATH'] ?? '')
    .split(delimiter)
    .filter(Boolean)
    .map((folder) => join(folder, name + ENDING))
    .find(mayRun);

/** The one that this service was started with. */
export function ownTool(tool: MediaTool): string | undefined {
  const named = process.env[`${tool.toUpperCase()}_PATH`]?.trim();
  return named && mayRun(named) ? named : undefined;
}

function candidates(tool: MediaTool): { path: string; origin: ToolOrigin }[] {
  const choice = choices[tool];
  const ofSystem = findProgram(tool);
  const system = ofSystem ? [{ path: ofSystem, origin: 'system' as const }] : [];
  if (choice === 'system') return system;
  const own = ownTool(tool);
  // The two programs come together: who chose one has most often the other beside it.
  const neighbours = [choices.ffmpeg, choices.ffprobe].flatMap((other) =>
    typeof other === 'object' ? [{ path: join(dirname(other.path), tool + ENDING), origin: 'custom' as const }] : [],
  );
  return [
    ...(choice ? [{ path: choice.path, origin: 'custom' as const }] : []),
    ...(own ? [{ path: own, origin: 'bundled' as const }] : []),
    ...system,
    ...neighbours,
  ];
}

/** Looked for anew each time: who installs it need not restart anything. */
export const findTool = (tool: MediaTool) => candidates(tool).find(({ path }) => mayRun(path));

const HOW_TO_GET: Partial<Record<NodeJS.Platform, string>> = {
  linux: phrase('Install the package “ffmpeg” of your system, on Debian and Ubuntu with: sudo apt-get install ffmpeg'),
  darwin: phrase('Install it with: brew install ffmpeg'),
  win32: phrase('Install it with: winget install ffmpeg'),
};

export const howToGetTools = (): string => sayPhrase(HOW_TO_GET[process.platform] ?? phrase('Install ffmpeg'));

export function requireTool(
  tool: MediaTool,
  lack = phrase('This file can only be read with {{tool}}, which is missing.'),
): string {
  const found = findTool(tool);
  if (found) return found.path;
  throw new Refusal(409, `${sayPhrase(lack, { tool })} ${howToGetTools()}`, {
    docs_topic: 'MEDIA_TOOL_MISSING',
  });
}
