/*
 * Shows the title of the dubbing page, the name of the current source, and links out of it.
 */
import { FolderOpen } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import { compactSourceLabel } from '#page/lib/dubbing/source-label.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { MakeStory } from './make-story.tsx';

export function DubHeader() {
  const { t } = useTranslation();
  // The link to the projects is left out where that page does not exist, so the button cannot lead
  // nowhere.
  const { hasPage } = usePages();
  // The heading shows a compact form of this name and the tooltip the full one. It sits in a bdi
  // element, so a name written in the other direction does not reorder the text around it.
  const filename = useDub((session) => session.filename);
  return (
    <WorkspaceHeader>
      <h1>{t('dubWorkspace.title')}</h1>
      <bdi className="min-w-0 truncate text-muted-foreground" title={filename}>
        {compactSourceLabel(filename)}
      </bdi>
      <div className="ms-auto flex shrink-0 items-center">
        <MakeStory />
        {hasPage('/projects') && (
          <Button
            variant="ghost"
            size="sm"
            className="text-muted-foreground hover:text-foreground"
            render={<PageLink to="/projects" />}
          >
            <FolderOpen aria-hidden />
            <span className="@max-[30rem]/workspace:sr-only">{t('projects.title')}</span>
          </Button>
        )}
      </div>
    </WorkspaceHeader>
  );
}
