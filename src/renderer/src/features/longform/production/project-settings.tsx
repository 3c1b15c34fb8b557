/*
 * Saves the current draft as a named project, and lists the saved projects of the same mode to
 * open or delete them. Saving, opening and deleting go through `run`, which lets one job through
 * at a time, tells the owner that it is busy and has the list fetched again. The draft is tied to
 * its project by `projectId`, which a save sets and a deletion clears. When another document takes
 * the place of the current one, all that was typed or asked here is dropped and, if it was asked
 * for here, the name field gets the focus.
 */
import { useQueryClient } from '@tanstack/react-query';
import { Copy, FilePlus, Save, Trash2 } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { useStore } from 'zustand';
import { QuestionInPlace } from '#page/components/question-in-place.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { PanelBody } from '#page/components/workspace/panel-body.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { cn } from '#page/lib/cn.ts';
import { exactMomentFormat, momentFormat } from '#page/lib/format/formatters.ts';
import { blankLongformDraft, type LongformDraft, type ProjectMode } from '#page/lib/longform/draft.ts';
import { longformSession, replaceLongform } from '#page/lib/longform/longform-session.ts';
import { projectLibrary, useLongformProjects, type LongformProject } from '#page/lib/longform/project-library.ts';
import { holdsWork, openProject } from '#page/lib/projects/open-project.ts';
import type { BusyPanelProps } from '../shared/panel-props.ts';

interface ProjectSettingsProps extends BusyPanelProps {
  mode: ProjectMode;
}

/**
 * A question that waits for its answer below the row of its project. The state holds either this
 * or 'new', so no two questions can stand open at once.
 */
interface Asked {
  project: LongformProject;
  to: 'open' | 'delete';
}

/** Puts what is being written aside under a name, and brings back what was put aside before. */
export function ProjectSettings({ mode, draft, disabled, onChange, onBusy }: ProjectSettingsProps) {
  const { t, i18n } = useTranslation();
  const client = useQueryClient();
  const list = useLongformProjects();
  // Stays undefined until the list has loaded, which is not the same as empty: the note that there
  // are no projects appears only for a list that is known.
  const projects = list.data?.filter((project) => project.mode === mode);
  const own = projects?.find(({ id }) => id === draft.projectId);
  const [typed, setTyped] = useState<string | null>(null);
  // Null means that nobody has typed yet, so the project's name or else the draft's title is
  // shown. An emptied field is '' and passes through ??, so it stays empty instead of filling up
  // with the old name again.
  const name = typed ?? own?.name ?? draft.title;
  const [asked, setAsked] = useState<Asked | 'new' | null>(null);
  /** What was saved, until more is written. */
  const [saved, setSaved] = useState<LongformDraft | null>(null);
  const [failure, setFailure] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  // The state `busy` changes only with the next draw, so two quick clicks could both find it
  // false. The ref changes at once and turns the second one away.
  const working = useRef(false);
  // Until the list is there, the name of the draft's own project isn't known, so naming and saving
  // have to wait. Beginning a new project looks at `disabled` and `busy` only and works without
  // the list.
  const locked = disabled || busy || list.data === undefined;
  const document = useStore(longformSession, ({ documents }) => documents[mode]);
  const [before, setBefore] = useState(document);
  // Done while drawing and not in an effect, so the old document's name and questions are never
  // shown with the new one. `setBefore` has to be among the calls: without it the condition would
  // stay true and React would draw again without end.
  if (before !== document) {
    setBefore(document);
    setTyped(null);
    setAsked(null);
    setSaved(null);
    setFailure(null);
  }
  const nameField = useRef<HTMLInputElement>(null);
  /** Another document was asked for here: the button that did so may be gone or locked. */
  const hasReplaced = useRef(false);
  // A disabled field can't take the focus, so this waits and runs again once `locked` has turned
  // false. The mark is cleared first, so that unlocking after a later save doesn't move the focus.
  useEffect(() => {
    if (locked || !hasReplaced.current) return;
    hasReplaced.current = false;
    nameField.current?.focus();
  }, [document, locked]);

  // Does nothing when the panel is locked or a job is under way. A failure is put on show and not
  // thrown on, so callers can drop the promise. `finally` lifts the busy state after a failure
  // too, as the owner would otherwise stay locked.
  async function run(work: () => Promise<void>) {
    if (locked || working.current) return;
    const tell = (now: boolean) => {
      working.current = now;
      setBusy(now);
      onBusy(now);
    };
    tell(true);
    setFailure(null);
    setSaved(null);
    try {
      await work();
      // Reached only when the work succeeded. It is awaited, so the panel stays busy until the
      // list has been fetched again.
      await client.invalidateQueries({ queryKey: queryKeys.longformProjects });
    } catch (error) {
      setFailure(describeError(error));
    } finally {
      tell(false);
    }
  }

  // The id says which project is written to. The copy button passes null even when the draft has a
  // project, and the draft then goes on with the id that comes back.
  const save = (id: string | null) =>
    run(async () => {
      // The last words may be newer than what this panel was drawn with.
      const project = await projectLibrary.save(name, mode, longformSession.getState().drafts[mode], id);
      onChange({ projectId: project.id });
      // Read again after `onChange`, because the note that it was saved compares this with the
      // draft by identity. The object from before has no new `projectId` and wouldn't match. The
      // next edit makes another object, and the note goes away.
      setSaved(longformSession.getState().drafts[mode]);
    });
  const open = ({ id }: LongformProject) =>
    run(async () => {
      await openProject({ id, kind: mode });
      // The document may have changed before this line is reached. The focus still moves, because
      // the panel is locked until `run` ends and unlocking sets off the effect once more.
      hasReplaced.current = true;
    });
  const remove = ({ id }: LongformProject) =>
    run(async () => {
      await projectLibrary.remove(id);
      // The text stays open but no longer belongs to a project, so the next save passes null and
      // not the id that was deleted.
      if (draft.projectId === id) onChange({ projectId: null });
      setAsked(null);
    });

  /** A copy has the name of its original, and is often made within the same minute. */
  const timeOf = ({ name: shown }: LongformProject) => {
    // The project itself is among its namesakes, so only a count above one means that another has
    // its name. Two rows called 'Draft' get the exact format, a single 'Notes' the usual one.
    const namesakes = projects?.filter((other) => other.name === shown) ?? [];
    return (namesakes.length > 1 ? exactMomentFormat : momentFormat)(i18n.language);
  };

  const begin = () => {
    // The focus is marked to move only if the document was in fact replaced; otherwise a mark
    // would be left over for a later change.
    hasReplaced.current = replaceLongform(mode, blankLongformDraft());
  };

  const savable = !locked && name.trim() !== '';
  // A failed job goes before an error of the list. Only the list's error gets a retry button,
  // since that button fetches the list and can't repeat a job.
  const error = failure ?? (list.error && describeError(list.error));
  return (
    <PanelBody variant="library" className="grid grid-cols-[minmax(0,1fr)] content-start gap-3">
      <Field>
        <FieldLabel className="px-2">{t('stories.projectName')}</FieldLabel>
        <Input
          ref={nameField}
          dir="auto"
          className="px-2 text-page-start"
          value={name}
          disabled={locked}
          onValueChange={(next) => {
            setTyped(next);
            setSaved(null);
          }}
        />
      </Field>
      <div className="flex flex-wrap items-center gap-2 px-2">
        <Button variant="outline" size="sm" disabled={!savable} onClick={() => void save(draft.projectId)}>
          <Save aria-hidden />
          {t('common.save')}
        </Button>
        {draft.projectId && (
          <Button variant="ghost" size="sm" disabled={!savable} onClick={() => void save(null)}>
            <Copy aria-hidden />
            {t('projectActions.save_copy')}
          </Button>
        )}
        <Button
          variant="ghost"
          size="sm"
          disabled={disabled || busy}
          onClick={() => (holdsWork(mode) ? setAsked('new') : begin())}
        >
          <FilePlus aria-hidden />
          {t('projects.create')}
        </Button>
        {saved === draft && <output className="text-muted-foreground">{t('app.toast_project_saved')}</output>}
      </div>
      {asked === 'new' && (
        <QuestionInPlace
          className="p-2"
          question={t('projectActions.begin')}
          confirmLabel={t('common.confirm')}
          destructive={false}
          onConfirm={begin}
          onCancel={() => setAsked(null)}
        />
      )}
      {error && <Callout tone="error" title={error} actions={!failure && <RetryButton onClick={list.refetch} />} />}
      {list.isLoading && <output className="px-2 text-muted-foreground">{t('common.loading')}</output>}
      {projects?.length === 0 && <p className="px-2 text-muted-foreground">{t('projects.empty')}</p>}
      <ul className="grid grid-cols-[minmax(0,1fr)] gap-0.5">
        {projects?.map((project) => (
          <li key={project.id}>
            <div className="flex items-center gap-0.5">
              <button
                type="button"
                className={cn(listRow, 'py-1.5 disabled:opacity-50')}
                aria-current={project.id === draft.projectId || undefined}
                disabled={locked}
                onClick={() => setAsked({ project, to: 'open' })}
              >
                <span className="grid min-w-0 flex-1">
                  <span dir="auto" className="truncate text-page-start">
                    {project.name}
                  </span>
                  {project.updatedAt > 0 && (
                    <span className="text-xs font-normal text-muted-foreground">
                      {timeOf(project).format(project.updatedAt)}
                    </span>
                  )}
                </span>
              </button>
              <IconTool
                label={t('common.named', { action: t('common.delete'), name: project.name })}
                disabled={locked}
                onClick={() => setAsked({ project, to: 'delete' })}
              >
                <Trash2 />
              </IconTool>
            </div>
            {asked !== 'new' && asked?.project.id === project.id && (
              <QuestionInPlace
                className="p-2"
                question={t(asked.to === 'open' ? 'projectActions.open' : 'stories.deleteProjectConfirm', {
                  name: project.name,
                })}
                confirmLabel={t('common.confirm')}
                destructive={asked.to === 'delete'}
                busy={busy}
                onConfirm={() => void (asked.to === 'open' ? open(project) : remove(project))}
                onCancel={() => setAsked(null)}
              />
            )}
          </li>
        ))}
      </ul>
    </PanelBody>
  );
}
