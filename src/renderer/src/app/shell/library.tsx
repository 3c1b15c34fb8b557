import { latePart } from '#page/components/late-part.tsx';

/** What the library column holds; it is fetched with the first page that has one. */
export const Library = latePart(async () => (await import('#page/speech/library/voices-sidebar.tsx')).VoicesSidebar);
