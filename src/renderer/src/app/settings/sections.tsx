import { use, useState, type ComponentType } from 'react';
import { LazyBoundary } from '#page/components/lazy-boundary.tsx';
import { BackendSettings } from '#page/components/settings/backend-settings.tsx';
import { SettingsPageTitleContext } from '#page/components/settings/page-title.ts';
import { SettingsContent } from '#page/components/settings/settings-content.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { retryableLazy } from '#page/lib/retryable-lazy.tsx';
import { sectionsOf, type SettingsSectionEntry } from './page-sections.ts';
import type { SettingsSubpage } from './pages.ts';

/** One that can't be fetched is asked for again when it is shown, and fails in its own place. */
const loadSection = ({ load }: SettingsSectionEntry): Promise<ComponentType> =>
  load().catch(() => retryableLazy(async () => ({ default: await load() })));

/** A section that fails leaves the rest of its page in use. */
function Section({ part: Part, fullHeight }: { part: ComponentType; fullHeight: boolean | undefined }) {
  const [attempt, setAttempt] = useState(0);
  const retry = <SettingsRetry onRetry={() => setAttempt(attempt + 1)} />;
  return (
    <LazyBoundary key={attempt} fallback={fullHeight ? <SettingsContent>{retry}</SettingsContent> : retry}>
      <Part />
    </LazyBoundary>
  );
}

/** All sections of a page come together, so that none pushes another away. */
export async function loadSections(page: SettingsSubpage): Promise<ComponentType> {
  const { fullHeight, ofBackend } = page;
  const sections = sectionsOf(page);
  const parts = await Promise.all(sections.map(loadSection));
  const first = sections.findIndex(({ withoutBackend }) => !withoutBackend);
  return function Sections() {
    const title = use(SettingsPageTitleContext);
    return parts.map((part, row) => {
      const section = (
        // Only the first one stands below the page's title, which its own would repeat.
        <SettingsPageTitleContext key={row} value={row === 0 ? title : null}>
          <Section part={part} fullHeight={fullHeight} />
        </SettingsPageTitleContext>
      );
      if (!ofBackend || sections[row]!.withoutBackend) return section;
      return (
        <BackendSettings key={row} silent={row !== first}>
          {section}
        </BackendSettings>
      );
    });
  };
}
