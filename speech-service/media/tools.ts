import { accessSync, constants } from 'node:fs';
import { delimiter, join } from 'node:path';
import { Refusal } from '../refusal.ts';

export type Tool = 'ffmpeg' | 'ffprobe';

const ENDING = process.platform === 'win32' ? '.exe' : '';

/** Looked for anew each time: who installs it need not restart anything. */
export function findTool(tool: Tool): string | undefined {
  const named = process.env[`${tool.toUpperCase()}_PATH`]?.trim();
  const folders = (process.env['PATH'] ?? '').split(delimiter).filter(Boolean);
  return [...(named ? [named] : []), ...folders.map((folder) => join(folder, tool + ENDING))].find(isProgram);
}

function isProgram(path: string) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

const HOW_TO_GET: Partial<Record<NodeJS.Platform, string>> = {
  linux: 'Install the package "ffmpeg" of your system, on Debian and Ubuntu with: sudo apt-get install ffmpeg',
  darwin: 'Install it with: brew install ffmpeg',
  win32: 'Install it with: winget install ffmpeg',
};

export function requireTool(tool: Tool): string {
  const path = findTool(tool);
  if (path) return path;
  const how = HOW_TO_GET[process.platform] ?? 'Install ffmpeg';
  throw new Refusal(409, `This file can only be read with ${tool}, which is missing. ${how}`, {
    docs_topic: 'MEDIA_TOOL_MISSING',
  });
}
