/*
 * Lays out a page's title bar: the navigation toggle, whatever heading and tools the page passes
 * in, a star button whose code arrives separately, and a search tool that opens the palette at its
 * commands. The platform is asked once per render, and the answer picks the wording of the
 * shortcut in both the hint and the short text.
 */
import { Search } from 'lucide-react';
import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { isMac } from '#page/lib/bridge.ts';
import { keyName } from '#page/lib/key-name.ts';
import { showPalette } from '#page/lib/palette-state.ts';
import { latePart } from '../late-part.tsx';
import { IconTool } from './icon-tool.tsx';
import { SidebarToggle } from './sidebar-toggle.tsx';

/**
 * The import sits inside the callback, so the star's module isn't loaded along with the header.
 * The callback picks the named export, because latePart is given a component and not a module.
 */
const GithubStar = latePart(async () => (await import('./github-star.tsx')).GithubStar);

/** The title bar of a page: its title as a level-one heading, and the page's own tools. */
export function WorkspaceHeader({ children }: { children: ReactNode }) {
  const { t } = useTranslation();
  const mac = isMac();
  return (
    <header data-slot="workspace-header" className="title-bar ps-3 clear-corner">
      <SidebarToggle />
      <div className="flex min-w-0 flex-1 items-center gap-2 [&>h1]:truncate [&>h1]:text-base [&>h1]:font-semibold [&>h1]:tracking-[-0.006em]">
        {children}
      </div>
      <GithubStar />
      <IconTool
        size="sm"
        className="text-xs"
        label={t('preferences.search')}
        hint={<bdi dir="ltr">{mac ? 'Command + K' : `${keyName('Ctrl')} + K`}</bdi>}
        onClick={() => showPalette('commands')}
      >
        <Search />
        <span aria-hidden dir="ltr" className="hidden min-[1024px]:inline">
          {mac ? '⌘K' : `${keyName('Ctrl')} K`}
        </span>
      </IconTool>
    </header>
  );
}
