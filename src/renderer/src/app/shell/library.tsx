import { latePart } from '#page/components/late-part.tsx';
import type { WorkspaceLayout } from '#page/lib/layout/workspace-layout.ts';

const VoicesSidebar = latePart(
  async () => (await import('#page/features/clone/library/voices-sidebar.tsx')).VoicesSidebar,
);

/** What the library column holds; it is fetched with the first page that has one. */
export const Library = ({ tab }: { tab: WorkspaceLayout['libraryTab'] }) => <VoicesSidebar initialTab={tab} />;
