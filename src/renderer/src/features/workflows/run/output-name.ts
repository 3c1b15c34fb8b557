const LONGEST = 70;

function safe(name: string): string {
  // oxlint-disable-next-line no-control-regex
  const allowed = name.replace(/[<>:"/\\|?*\u0000-\u001f]/g, '_').replace(/[. ]+$/, '');
  return Array.from(allowed).slice(0, LONGEST).join('');
}

/** Results sort in the order of their inputs. */
export const outputName = (workflow: string, item: string, index: number, extension = 'wav'): string =>
  `${safe(workflow) || 'workflow'}-${String(index + 1).padStart(2, '0')}-${safe(item) || 'audio'}.${extension}`;
