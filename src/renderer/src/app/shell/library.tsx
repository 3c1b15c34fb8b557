import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import type { WorkspaceLayout } from '#page/lib/layout/workspace-layout.ts';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';

const VoicesSidebar = retryableLazy(async () => ({
  default: (await import('#page/features/clone/library/voices-sidebar.tsx')).VoicesSidebar,
}));

/** What the library column holds; it is fetched with the first page that has one. */
export const Library = ({ tab }: { tab: WorkspaceLayout['libraryTab'] }) => (
  <LazyBoundary fallback={null}>
    <VoicesSidebar initialTab={tab} />
  </LazyBoundary>
);
