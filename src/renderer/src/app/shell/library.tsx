import { latePart } from '#page/components/late-part.tsx';
import { useDrawn } from '#page/lib/hooks/use-drawn.ts';

const VoicesSidebar = latePart(async () => (await import('#page/speech/library/voices-sidebar.tsx')).VoicesSidebar);

/** What the library column holds. The page beside it is what was asked for, and so shows first. */
export const Library = () => useDrawn() && <VoicesSidebar />;
