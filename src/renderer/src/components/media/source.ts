const VIDEO_TYPES: readonly [ending: RegExp, type: string][] = [
  [/\.(mp4|m4v)$/, 'video/mp4'],
  [/\.webm$/, 'video/webm'],
  [/\.og[vg]$/, 'video/ogg'],
  [/\.mov$/, 'video/quicktime'],
  [/\.mkv$/, 'video/x-matroska'],
];

/** The backend's audio addresses don't tell the format: "?" leaves it to the media element to find out. */
export function audioSource(src: string) {
  return { src, type: '?' as const };
}

export function videoSource(src: string, filename?: string | null, fallbackType?: string) {
  const name = (filename ?? '').split(/[?#]/, 1)[0]?.toLowerCase() ?? '';
  const type = VIDEO_TYPES.find(([ending]) => ending.test(name))?.[1] ?? fallbackType;
  return type ? { src, type } : src;
}
