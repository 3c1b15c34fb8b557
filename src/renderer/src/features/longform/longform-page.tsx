/*
 * Lays out the workspace for both kinds of long text, stories and audiobooks, with settings at the
 * side and the script in the middle. The draft and the state of rendering come from a shared
 * session store, and edits go back to it through editLongform, so the panels hold no copy of their
 * own to keep in step. Text, cast names and what blocks a render are derived from the draft on the
 * way down. The mode decides which editor, panels and warnings appear and where the results stand.
 */
import { AudioLines, BookOpen, type LucideIcon } from 'lucide-react';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { EngineNotice } from '#page/components/models/engine-notice.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { PageColumn } from '#page/components/workspace/page-column.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { SynthesisDock } from '#page/components/workspace/synthesis-dock.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { isWritten } from '#page/lib/longform/clear-script.ts';
import type { LongformDraft, ProjectMode } from '#page/lib/longform/draft.ts';
import { dismissLongformError, editLongform, longformSession } from '#page/lib/longform/longform-session.ts';
import { formatRuntimeClock, isInCharacters, parseCastNames, scriptStats } from '#page/lib/longform/script-analysis.ts';
import { sampleText } from '#page/lib/longform/sample-text.ts';
import type { PageAddress } from '#page/lib/pages/addresses.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { AudiobookWorkspace } from './audiobook/audiobook-workspace.tsx';
import { CastSettings } from './audiobook/cast-settings.tsx';
import { ScriptWarnings } from './audiobook/script-warnings.tsx';
import { ChapterPreviews } from './audiobook/chapter-previews.tsx';
import { FinishedOutput } from './output/finished-output.tsx';
import { GenerateFooter } from './progress/generate-footer.tsx';
import { useBlocker } from './progress/use-blocker.ts';
import { BookSettings } from './production/book-settings.tsx';
import { ProductionSettings } from './production/production-settings.tsx';
import { ProjectSettings } from './production/project-settings.tsx';
import { ImportQuestion } from './shared/import-question.tsx';
import { ownPast } from './shared/own-past.ts';
import { ScriptHeader } from './shared/script-header.tsx';
import { LanguageAndFormat, TitleAndVoice } from './shared/settings-box.tsx';
import { useFileImport } from './shared/use-file-import.ts';
import { useRestedDraft } from './shared/use-rested-draft.ts';
import { StoryCast } from './stories/story-cast.tsx';
import { StoryFoot } from './stories/story-foot.tsx';
import { StorySpeed } from './stories/story-speed.tsx';
import { StoryEditor, type StoryEditorProps } from './stories/stories-workspace.tsx';

/**
 * Both pages are one component with its mode fixed. Their different keys make React treat them as
 * two instances, so local state such as busy, folded or dismissed isn't carried from one to the
 * other.
 */
export const StoriesPage = () => <LongformPage key="stories" mode="stories" />;
export const AudiobookPage = () => <LongformPage key="audiobook" mode="audiobook" />;

/**
 * Read for the page's own heading and again for the link to the other workspace. The Record type
 * demands an entry for each mode.
 */
const PLACES: Record<ProjectMode, { title: PlainKey; icon: LucideIcon; path: PageAddress }> = {
  stories: { title: 'nav.stories', icon: AudioLines, path: '/stories' },
  audiobook: { title: 'audiobook.title', icon: BookOpen, path: '/audiobook' },
};

/** A text of any length, read by one voice or a whole cast: as a story of lines, or as a book's manuscript. */
export function LongformPage({ mode }: { mode: ProjectMode }) {
  const { t } = useTranslation();
  // This draft may lag behind the typing, which spares the page the work of following every
  // letter. The fields of a story can't wait for it, so LiveStory reads the store itself.
  const draft = useRestedDraft(mode);
  const active = useStore(longformSession, (session) => session.active);
  // Tells one loaded document from another. As the key of LiveStory it makes the editor start
  // afresh for a new document, and it also remembers whose warnings were dismissed: with 7
  // dismissed, document 8 shows its own again.
  const document = useStore(longformSession, (session) => session.documents[mode]);
  const { data: profiles = [] } = useProfiles();
  // Set by the file import and, through onBusy, by the panels; it locks the page just as a render
  // does.
  const [busy, setBusy] = useState(false);
  /** The document whose warnings somebody has dismissed, until more is typed. */
  const [dismissed, setDismissed] = useState<number | null>(null);
  // A file that needs an answer first is held in waiting, for ImportQuestion to take or drop. A
  // failed import is shown among the results until it is dismissed.
  const { importFile, waiting, take, drop, failure, dismiss } = useFileImport(mode, draft, setBusy);
  const [folded, setFolded] = useState(false);
  // The active render isn't compared with this page's mode, so a render started in one workspace
  // locks the other as well.
  const rendering = active !== null;
  const disabled = rendering || busy;
  const book = mode === 'audiobook';
  // Gives both modes one plain text, from which cast names and statistics are read: a book's
  // script as it is, or a story's lines with a line break between them. It depends on these fields
  // rather than on the whole draft, so a change of title or voice doesn't parse a long text again.
  const text = useMemo(
    () => (book ? draft.script : draft.lines.map((line) => line.text).join('\n')),
    [book, draft.script, draft.lines],
  );
  const names = useMemo(() => parseCastNames(text), [text]);
  // The preview flag is taken out because the rest is spread into the footer, which has no part in
  // chapter previews.
  const { canPreview, ...blocked } = useBlocker({ mode, draft, names, profiles, rendering: active, busy });
  // Read from the rest instead of being split off above, since the footer needs it as well as the
  // story editor.
  const { canSynthesize } = blocked;
  const { title, icon: Icon } = PLACES[mode];
  // The same element serves the sidebar and, once that is folded, the dock below the text, so the
  // controls for generating stay within reach.
  const footer = <GenerateFooter mode={mode} draft={draft} busy={busy} {...blocked} />;
  // What nearly all panels share. It carries the rested draft, so a component that must follow
  // each letter has to replace that, as LiveStory does.
  const panel = {
    draft,
    disabled,
    // Takes only the fields that change and writes them to this page's mode, whichever mode is
    // rendering.
    onChange: (change: Partial<LongformDraft>) => editLongform(mode, change),
    onBusy: setBusy,
  };

  // Made once and placed by mode: within the text column for a book, in the foot below the editor
  // for a story.
  const results = (
    <>
      {failure && <PipelineFailure fallback={failure} className="mb-4" onDismiss={dismiss} />}
      <RenderFailure />
      <EngineNotice operation={book ? 'audiobook' : 'longform'} className="mb-4" />
      <StorageTrouble />
      {draft.output && <FinishedOutput mode={mode} draft={draft} />}
    </>
  );

  return (
    <>
      <WorkspaceHeader>
        <h1>{t(title)}</h1>
        <OtherWorkspace mode={book ? 'stories' : 'audiobook'} />
      </WorkspaceHeader>
      <div className="flex page-part flex-1 @max-[40rem]/workspace:flex-col" {...ownPast}>
        <SecondarySidebar
          title={t(title)}
          icon={<Icon />}
          size="wide"
          tabsInHeader
          library={<ProjectSettings mode={mode} {...panel} />}
          libraryLabel={t('projects.title')}
          collapsed={folded}
          onCollapsedChange={setFolded}
          footer={footer}
        >
          <div className="mb-3 grid grid-cols-[minmax(0,1fr)] gap-4 border-b pb-4">
            <TitleAndVoice mode={mode} profiles={profiles} {...panel} />
            {mode === 'stories' && <StorySpeed {...panel} />}
            <LanguageAndFormat {...panel} />
            {mode === 'stories' && <StoryCast profiles={profiles} {...panel} />}
          </div>
          {book && (
            <CastSettings
              names={names}
              cast={draft.voiceCast}
              profiles={profiles}
              disabled={disabled}
              onChange={(voiceCast) => panel.onChange({ voiceCast })}
            />
          )}
          {book && <ChapterPreviews canPreview={canPreview} {...panel} />}
          <ProductionSettings
            value={draft.overrides}
            disabled={disabled}
            onChange={(overrides) => panel.onChange({ overrides })}
          />
          <BookSettings pronunciation={book} {...panel} />
        </SecondarySidebar>
        <div className="flex page-part min-w-0 flex-1 flex-col">
          <PageColumn width={book ? 'book' : 'text'} fills={book}>
            <ScriptHeader
              mode={mode}
              onImport={importFile}
              onLoadSample={
                book ? () => panel.onChange({ script: `${sampleText('book')}\n`, projectId: null }) : undefined
              }
              {...panel}
            />
            <ImportQuestion mode={mode} waiting={waiting} onTake={take} onClose={drop} />
            {book ? (
              <AudiobookWorkspace script={draft.script} disabled={disabled} onType={() => setDismissed(null)} />
            ) : (
              <LiveStory key={document} profiles={profiles} canSynthesize={canSynthesize} {...panel} />
            )}
            <Statistics text={text} />
            {book && !rendering && dismissed !== document && (
              <ScriptWarnings draft={draft} profiles={profiles} onDismiss={() => setDismissed(document)} />
            )}
            {book && results}
          </PageColumn>
          {!book && <StoryFoot>{results}</StoryFoot>}
          {folded && <SynthesisDock className={book ? '*:max-w-248' : undefined}>{footer}</SynthesisDock>}
        </div>
      </div>
    </>
  );
}

/** Why the last story or book could not be made. */
function RenderFailure() {
  // The error alone decides whether anything shows. The failure adds to it, and the error text is
  // the fallback beside it.
  const error = useStore(longformSession, (session) => session.error);
  const failure = useStore(longformSession, (session) => session.failure);
  if (!error) return null;
  return <PipelineFailure failure={failure} fallback={error} className="mb-4" onDismiss={dismissLongformError} />;
}

/** The words are only in memory. */
function StorageTrouble() {
  // Has no dismiss button: the callout stays for as long as the store reports the trouble, and
  // leads to the logs.
  const { t } = useTranslation();
  const trouble = useStore(longformSession, ({ storageError }) => storageError);
  if (!trouble) return null;
  return (
    <Callout
      tone="error"
      className="mb-4"
      title={t('common.error')}
      actions={
        <Button variant="outline" size="xs" render={<PageLink to="/settings/logs" />}>
          {t('settings.logs')}
        </Button>
      }
    />
  );
}

/**
 * The paragraph is drawn even for an empty text and only its content is left out, so its line and
 * padding don't jump in with the first words.
 */
function Statistics({ text }: { text: string }) {
  const { t, i18n } = useTranslation();
  const stats = useMemo(() => scriptStats(text), [text]);
  const number = new Intl.NumberFormat(i18n.language);
  // Shared by both wordings below. They differ only in whether the length is told in characters or
  // in words, which isInCharacters decides from the statistics.
  const figures = { count: stats.chapters, runtime: formatRuntimeClock(stats.runtimeSec) };
  return (
    <p className="border-t py-3 text-xs text-muted-foreground tabular-nums">
      {isWritten(text) &&
        (isInCharacters(stats)
          ? t('audiobook.stats_characters', { ...figures, characters: number.format(stats.characters) })
          : t('audiobook.stats', { ...figures, words: number.format(stats.words) }))}
    </p>
  );
}

/** Its lines are its fields, which follow every letter. */
function LiveStory(props: Omit<StoryEditorProps, 'draft'>) {
  // Subscribes to the story's draft alone, so that typing redraws the editor and not the whole
  // page around it.
  const draft = useStore(longformSession, ({ drafts }) => drafts.stories);
  // The order matters: the spread props still bring the rested draft along from panel, and the
  // live one has to come after them to win. The other way round, fields would show text older than
  // what was just typed.
  return <StoryEditor {...props} draft={draft} />;
}

/**
 * Takes the mode to go to, not the one that is open. In a narrow workspace its title is hidden
 * from sight but still read out, as the icon itself is hidden from screen readers.
 */
function OtherWorkspace({ mode }: { mode: ProjectMode }) {
  const { t } = useTranslation();
  const { title, icon: Icon, path } = PLACES[mode];
  return (
    <Button
      variant="ghost"
      size="sm"
      className="ms-auto text-muted-foreground hover:text-foreground"
      render={<PageLink to={path} />}
    >
      <Icon aria-hidden />
      <span className="@max-[30rem]/workspace:sr-only">{t(title)}</span>
    </Button>
  );
}
