import { open } from 'node:fs/promises';
import { cleanProcessLine } from '#main/diagnostics/process-line.ts';
import { scrubText } from '#shared/utils/scrub.ts';

const MAX_BYTES = 65_536;
const MAX_LINES = 40;
/** Some file systems keep times that coarse. */
const CLOCK_SLACK_MS = 2000;

export interface LogTail {
  path: string;
  tail: string[];
  /** Nothing was written since this launch; what is there belongs to earlier ones. */
  stale: boolean;
}

/** One printed line as it may be kept and shown. */
export const cleanLine = (line: string): string => scrubText(cleanProcessLine(line));

/** The end of the log that the backend itself keeps. */
export async function readLogTail(path: string, startedAt: number, most = MAX_LINES): Promise<LogTail> {
  const file = await open(path);
  try {
    const { mtimeMs, size } = await file.stat();
    if (mtimeMs + CLOCK_SLACK_MS < startedAt) return { path: scrubText(path), tail: [], stale: true };
    const length = Math.min(size, MAX_BYTES);
    const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, size - length);
    const lines = buffer.toString('utf8', 0, bytesRead).split(/\r?\n/);
    if (size > length) lines.shift();
    return { path: scrubText(path), tail: lines.map(cleanLine).filter(Boolean).slice(-most), stale: false };
  } finally {
    await file.close();
  }
}
