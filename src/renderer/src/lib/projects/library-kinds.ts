export const projectRows = ['dub', 'stories', 'audiobooks'] as const;
export const materialRows = ['profiles', 'transcripts', 'history', 'exports'] as const;
export type RowKind = (typeof projectRows)[number] | (typeof materialRows)[number];

/** What the projects page shows of them. A link names it behind the page's address. */
export type LibraryFilter = 'all' | RowKind;

/** All projects, when the address names nothing that is known. */
export const addressedFilter = (hash: string): LibraryFilter =>
  [...projectRows, ...materialRows].find((kind) => kind === hash) ?? 'all';
