/*
 * Lays out the home page: a header with a shortcut to the projects, then the title beside the
 * contributors, the feature cards and the recent work. It passes no props to these sections and
 * each gets its own data, so one can be moved or taken out without touching the others.
 */
import { Folder } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { FeatureCards } from './feature-cards.tsx';
import { HomeContributors } from './home-contributors.tsx';
import { RecentWork } from './recent-work.tsx';
import { StudioTitle } from './studio-title.tsx';

/** The studio's front door: the ways in, and what was made lately. */
export function HomePage() {
  const { t } = useTranslation();
  // Where the projects page isn't available the button is left out. In a workspace narrower than
  // 30rem its text is only visually hidden, so the bare icon still has a name.
  const { hasPage } = usePages();
  // The space above the title grows with the window between 1.5rem and 7rem. At 16px to the rem, a
  // height of 900px gives (900 - 640) / 3, about 87px; 640px gives 0 and is raised to 24px, and
  // 1000px gives 120px and is held at 112px.
  return (
    <>
      <WorkspaceHeader>
        <h1>{t('nav.home')}</h1>
        {hasPage('/projects') && (
          <Button
            variant="ghost"
            size="sm"
            className="ms-auto text-muted-foreground"
            render={<PageLink to="/projects" />}
          >
            <Folder aria-hidden />
            <span className="@max-[30rem]/workspace:sr-only">{t('projects.title')}</span>
          </Button>
        )}
      </WorkspaceHeader>
      <PageColumn width="wide">
        <div className="flex flex-wrap items-end justify-between gap-x-6 gap-y-3 px-[17px] pt-[clamp(1.5rem,(100vh-40rem)/3,7rem)] pb-6">
          <div className="grid max-w-[36rem] gap-1.5">
            <StudioTitle />
            <p className="text-base text-pretty text-muted-foreground">{t('homeUi.subtitle')}</p>
          </div>
          <HomeContributors />
        </div>
        <FeatureCards />
        <RecentWork />
        <div className="h-8" />
      </PageColumn>
    </>
  );
}
