/*
 * Shows and changes which outside programs are used for media. Each route answers with a
 * `MediaToolsStatus`, so a caller can handle every answer the same way.
 */
import { text } from '../fields.ts';
import type { MediaToolsStatus } from '../machine.ts';
import { gives, route } from '../route.ts';

export const status = route('GET /media-tools/status', {
  summary: 'The programs that read and write other formats',
  gives: gives<MediaToolsStatus>(),
});

export const acquire = route('POST /media-tools/acquire', {
  summary: 'Download the programs: this service has nowhere to get them from',
  gives: gives<MediaToolsStatus>(),
});

export const updateDownloader = route('POST /media-tools/ytdlp/update', {
  summary: 'Change the version of yt-dlp: it belongs to the system here',
  gives: gives<MediaToolsStatus>(),
});

export const restoreDownloader = route('POST /media-tools/ytdlp/restore', {
  summary: 'Change the version of yt-dlp: it belongs to the system here',
  gives: gives<MediaToolsStatus>(),
});

export const takeFromSystem = route('POST /media-tools/{tool}/use-system', {
  summary: "Use the system's own program",
  gives: gives<MediaToolsStatus>(),
});

/**
 * `/media-tools/ytdlp/restore` fits this pattern too, with `ytdlp` as the tool, though
 * `restoreDownloader` has that path as its own.
 */
export const restore = route('POST /media-tools/{tool}/restore', {
  summary: 'Use the program that this service was started with',
  gives: gives<MediaToolsStatus>(),
});

/**
 * The body holds no field for a path, only the text `authorization`, which has to stand for the
 * program that was picked.
 */
export const choose = route('POST /media-tools/{tool}/custom-path', {
  summary: 'Use a program that the user picked',
  json: { authorization: text },
  gives: gives<MediaToolsStatus>(),
});
