/*
 * Shows up to three lists on the home page: recent exports, recent projects and saved voices.
 * RecentWork reads all the data, shortens it and renders only the lists that have something in
 * them. A click leads somewhere different in each: an export to the projects page, a voice to
 * chooseVoice, and a project through RecentProjects, which may have to ask before it replaces work
 * in progress. That question and the state of the opening live in RecentProjects alone.
 */
import { Download, Folder, Users } from 'lucide-react';
import { useState } from 'react';
import { OpenProjectQuestion } from '#page/components/open-project-question.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { cn } from '#page/lib/cn.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { exportMode, exportName, useExportHistory } from '#page/lib/projects/export-history.ts';
import type { RowKind } from '#page/lib/projects/library-kinds.ts';
import { holdsWork, isOpen, workspaceOf } from '#page/lib/projects/open-project.ts';
import { projectKinds } from '#page/lib/projects/project-kinds.ts';
import { useOpenProject } from '#page/lib/projects/use-open-project.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useSpeechKinds } from '#page/speech/use-speech-kinds.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import type { ExportRecord } from '#shared/wire/projects.ts';
import { RecentList } from './recent-list.tsx';
import { SHOWN, useRecentProjects, type RecentProject } from './recent-projects.ts';

/**
 * Shared by the rows of all three lists: ms-auto pushes the note to the end of the row, and
 * shrink-0 lets the name be cut short before it.
 */
const detail = 'ms-auto shrink-0 text-xs font-normal text-muted-foreground';

/** What was made lately, to go on with; nothing where there is nothing yet. */
export function RecentWork() {
  const { hasPage } = usePages();
  // Data defaults to an empty list while it is loading, so sections appear as their data arrives.
  const { data: saved = [] } = useExportHistory();
  const projects = useRecentProjects();
  const { data: voices = [] } = useProfiles();
  // The list of all of them is what an export leads to.
  const exports = hasPage('/projects') ? saved : [];
  // Counts the exports after the page check: with three saved exports, no projects page and
  // nothing else, the sum is 0 and nothing is drawn, not even the dividing line.
  if (exports.length + projects.length + voices.length === 0) return null;
  // Projects come already limited and sorted from useRecentProjects. Exports and voices are cut
  // here and keep the order in which they were delivered, so "recent" depends on that order.
  return (
    <div className="mt-6 grid gap-x-4 gap-y-6 border-t pt-6 @min-[52rem]:grid-cols-3">
      {exports.length > 0 && <RecentExports exports={exports.slice(0, SHOWN)} />}
      {projects.length > 0 && <RecentProjects projects={projects} />}
      {voices.length > 0 && <SavedVoices voices={voices.slice(0, SHOWN)} />}
    </div>
  );
}

/**
 * Every row leads to the exports section of the projects page, not to the single export.
 */
function RecentExports({ exports }: { exports: readonly ExportRecord[] }) {
  const { t } = useTranslation();
  return (
    <RecentList title={t('projects.exports')} icon={Download} kind="exports">
      {exports.map((record) => {
        // An export without a mode shows no note at its end, and one without a name gets the
        // general word for an export.
        const mode = exportMode(record);
        return (
          <li key={record.id}>
            <PageLink to="/projects" hash={'exports' satisfies RowKind} className={listRow}>
              <bdi className="truncate">{exportName(record) || t('projects.export')}</bdi>
              {mode && <span className={detail}>{t(mode)}</span>}
            </PageLink>
          </li>
        );
      })}
    </RecentList>
  );
}

/**
 * Takes a click on a project to one of three ends: going to its workspace, asking first, or
 * loading it at once. A failure is told in a last row of the list, except for an abort, which
 * stays silent.
 */
function RecentProjects({ projects }: { projects: readonly RecentProject[] }) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  // The project whose question is shown beneath its row, or null. There is one slot, so asking
  // about another project replaces the first question.
  const [asked, setAsked] = useState<RecentProject | null>(null);
  // variables is the project last handed to mutate, and tells the rows which one is being opened.
  const { mutate, isPending, variables, error } = useOpenProject();
  // An earlier question is closed first, whichever way is taken. isOpen has to be tested before
  // holdsWork: a project that is already open would otherwise be asked about or loaded again over
  // its own unsaved changes. If the question is needed, the later setAsked wins, as React batches
  // both updates.
  const choose = (project: RecentProject) => {
    setAsked(null);
    // What is being worked on may be newer than what was saved of it.
    if (isOpen(project)) void navigate(workspaceOf(project.kind));
    else if (holdsWork(project.kind)) setAsked(project);
    else mutate(project);
  };
  return (
    <RecentList title={t('projects.title')} icon={Folder}>
      {projects.map((project) => {
        // The row key joins kind and id, because the rows come from two libraries whose ids could
        // coincide.
        const { id, kind, name } = project;
        const { icon: Icon, label } = projectKinds[kind];
        // While a project opens, every button is disabled so that a second opening can't start,
        // but only the matching row shows the spinner. Testing isPending first avoids reading
        // variables when nothing is being opened.
        const opening = isPending && variables.id === id;
        return (
          <li key={`${kind}:${id}`}>
            <button
              type="button"
              aria-busy={opening}
              disabled={isPending}
              className={listRow}
              onClick={() => choose(project)}
            >
              {opening ? <Spinner /> : <Icon aria-hidden />}
              <bdi className="truncate">{name}</bdi>
              <span className={detail}>{t(label)}</span>
            </button>
            {asked === project && (
              <OpenProjectQuestion
                className="p-2"
                name={name}
                kind={kind}
                busy={isPending}
                onOpen={() => mutate(project)}
                onCancel={() => setAsked(null)}
              />
            )}
          </li>
        );
      })}
      {error && !isAbortError(error) && (
        <li role="alert" className="px-2 py-1 wrap-anywhere text-destructive-foreground">
          {describeError(error)}
        </li>
      )}
    </RecentList>
  );
}

/**
 * A click hands the whole profile to chooseVoice. The hint at the end of the row is made
 * transparent rather than removed until hover or keyboard focus, so the row doesn't shift when it
 * appears and the button's accessible name includes it throughout.
 */
function SavedVoices({ voices }: { voices: readonly VoiceProfile[] }) {
  const { t } = useTranslation();
  const { chooseVoice } = useSpeechKinds();
  return (
    <RecentList title={t('clone.saved_profiles')} icon={Users} kind="profiles">
      {voices.map((voice) => (
        <li key={voice.id}>
          <button type="button" className={cn(listRow, 'group/voice')} onClick={() => chooseVoice(voice)}>
            <ProfileAvatar name={voice.name} imageUrl={voice.image_url} />
            <bdi className="truncate">{voice.name}</bdi>
            <span
              className={cn(
                detail,
                // The name needs the room more.
                'min-w-0 shrink-[99] truncate opacity-0 transition-opacity group-hover/voice:opacity-100 group-focus-visible/voice:opacity-100',
              )}
            >
              {t('clone.select_profile')}
            </span>
          </button>
        </li>
      ))}
    </RecentList>
  );
}
