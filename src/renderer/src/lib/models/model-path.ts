/** A repository id as a part of an address: only the slash between owner and name stays one. */
export const modelPath = (repoId: string): string => repoId.split('/').map(encodeURIComponent).join('/');
