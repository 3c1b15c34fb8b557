/** How each kept document writes out what it holds back. They join by themselves, so that the start needs none of them. */
export const openDocuments = new Set<() => void>();

export const flushDocuments = (): void => openDocuments.forEach((flush) => flush());
