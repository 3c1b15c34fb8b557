/*
 * Lays out the dubbing page and decides which parts are mounted, mainly by whether the session has
 * lines, whether it is busy and whether a recovery is pending. One translator is obtained at the
 * top and handed to the sidebar, toolbar, banner and footer, so they act on the same language and
 * readiness. The file input is shared in the same way through a ref. Without lines or a recovery,
 * the empty state with its demo stands where the list would be.
 */
import { X } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { EngineNotice } from '#page/components/models/engine-notice.tsx';
import { RoughDraft } from '#page/components/rough-draft.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useObjectUrl } from '#page/lib/hooks/use-object-url.ts';
import { demoDismissed } from '../demo/demo-manifest.ts';
import { DubbingDemo } from '../demo/dubbing-demo.tsx';
import { DubEmptyState } from '../source/empty-state.tsx';
import { patch, useDub } from '#page/lib/dubbing/dub-session.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import { useLeaving } from '#page/lib/pages/use-leaving.ts';
import { resetFind } from '../find/find-state.ts';
import { SegmentFindBar } from '../find/segment-find-bar.tsx';
import { LineList } from '../lines/line-list.tsx';
import { DubSidebar } from '../sidebar/dub-sidebar.tsx';
import { useDubLivePreview } from '../live-preview/live-preview.ts';
import { TimelinePane } from '../timeline/timeline-pane.tsx';
import { GlossaryPanel } from '../glossary/glossary-panel.tsx';
import { TranscriptIssueNavigation } from '../issues/transcript-issue-navigation.tsx';
import { PasteTranslation } from '../pasted/paste-translation.tsx';
import { FailureCard, RecoveryBanner } from './banners.tsx';
import { CheckpointBanner } from './checkpoint-banner.tsx';
import { startDemo, transcribeAgain } from './intake.ts';
import { DubHeader } from './dub-header.tsx';
import { useEditingKeys } from './editing-keys.ts';
import { Footer } from './footer.tsx';
import { abortLinePreview } from '../view/line-preview.ts';
import { SelectionBar } from './selection-bar.tsx';
import { isBusy, stageKey } from '../view/stage.ts';
import { Toolbar } from './toolbar.tsx';
import { resetView, togglePanel, useDubView } from '../view/dub-view.ts';
import { usePlanAfterChanges } from '../view/incremental-plan.ts';
import { loadTranslationAgents } from './work/agents.ts';
import { resumeWork } from './work/commands.ts';
import { useTranslator } from './work/translator.ts';

/**
 * Clears the view and search state, which live outside the components and would otherwise still be
 * there at the next visit.
 */
function endVisit(): void {
  resetView();
  resetFind();
}

/** Dubbing: a film goes in, and the same film comes out in another language. */
export function DubPage() {
  const hasLines = useDub(({ segments }) => segments.length > 0);
  const busy = useDub(isBusy);
  // Held back while a step is at work, so resuming is not offered a second time during the resumed
  // work itself.
  const recovery = useDub((session) => (isBusy(session) ? null : session.recovery));
  const selecting = useDubView(({ checked }) => checked.size > 0);
  const translator = useTranslator();
  // Handed to the sidebar, while the recovery banner and the empty state open the same chooser
  // through chooseFile. Until an input is attached to it, chooseFile does nothing.
  const fileChooser = useRef<HTMLInputElement>(null);
  const chooseFile = () => fileChooser.current?.click();
  // The scroll element is kept as a value as well as set through a callback, so the line list is
  // rendered again with the element once it exists.
  const [scrollBox, setScrollBox] = useScrollBox();
  useEditingKeys();
  useDubLivePreview();
  usePlanAfterChanges();
  // The agents are looked up once per mount. The returned function is the cleanup: it stops a line
  // preview that is still running when the page goes away.
  useEffect(() => {
    runRendererTask('Loading translation agents', loadTranslationAgents);
    return abortLinePreview;
  }, []);
  useLeaving(endVisit);
  return (
    <>
      <DubHeader />
      {/* Where the sidebar stands above the lines, a tool for them needs its room. */}
      <div className="flex page-part flex-1 [container:dub/size] low:[container:dub/inline-size] @max-[40rem]/workspace:flex-col @max-[40rem]/workspace:has-[[data-line-tool]]:[&>aside]:hidden">
        <DubSidebar translator={translator} fileChooser={fileChooser} />
        <section className="@container/lines flex page-part min-w-0 flex-1 flex-col">
          <div className="flex page-part flex-1 flex-col [--lines-margin:1.5rem] @max-[40rem]/lines:[--lines-margin:1rem]">
            {hasLines && <Toolbar translator={translator} />}
            {hasLines && (
              <div className="not-low:[@container_dub_(max-height:25rem)]:hidden">
                <TimelinePane>
                  <TranscriptIssueNavigation language={translator.code} />
                </TimelinePane>
              </div>
            )}
            {hasLines && <SegmentFindBar />}
            <CheckpointBanner translator={translator} />
            {hasLines && translator.code && <OpenPanel code={translator.code} />}
            <div ref={setScrollBox} className="relative page-scroll min-h-16 flex-1 [overflow-anchor:none]">
              <div>
                <div className="grid gap-3 px-(--lines-margin) not-empty:py-3 empty:hidden">
                  {recovery && (
                    <RecoveryBanner
                      recovery={recovery}
                      onResume={() => void resumeWork(translator)}
                      onChangeFile={chooseFile}
                    />
                  )}
                  <FailureCard />
                  <EngineNotice operation="dub" compact />
                  <RoughLines />
                </div>
                {!hasLines && !recovery && <Beginning onChangeFile={chooseFile} />}
                {hasLines && <LineList scrollBox={scrollBox} />}
              </div>
            </div>
            {selecting && <SelectionBar />}
            {(busy || hasLines) && <Footer translator={translator} />}
          </div>
        </section>
      </div>
    </>
  );
}

function RoughLines() {
  const { t } = useTranslation();
  // Both are needed: the notice speaks about lines, so the mark alone shows nothing while the
  // session is empty. Dismissing clears the mark in the session itself, not just in this
  // component.
  const rough = useDub((session) => session.rough === true && session.segments.length > 0);
  if (!rough) return null;
  return (
    <RoughDraft>
      <IconTool label={t('common.dismiss')} className="ms-auto flush-end" onClick={() => patch({ rough: undefined })}>
        <X />
      </IconTool>
    </RoughDraft>
  );
}

/**
 * Shows one panel at a time, since the view holds a single panel value. Pasting works without a
 * job, but the glossary belongs to one and stays hidden until there is a job id.
 */
function OpenPanel({ code }: { code: string }) {
  const panel = useDubView((view) => view.panel);
  const jobId = useDub((session) => session.jobId);
  const close = () => togglePanel(null);
  if (panel === 'pasted') return <PasteTranslation code={code} onClose={close} />;
  // The key remounts the panel when the job changes, so no local state of the former job's
  // glossary is carried over.
  return panel === 'glossary' && jobId && <GlossaryPanel key={jobId} jobId={jobId} code={code} onClose={close} />;
}

/** Stands in the place of the lines until there are some. */
function Beginning({ onChangeFile }: { onChangeFile: () => void }) {
  const { t } = useTranslation();
  const busy = useDub(isBusy);
  const stage = useDub(stageKey);
  // Gives false outside the idle and preparing phases, which no file name can equal, so the
  // comparison for the preview below fails then.
  const filename = useDub(({ phase, ...session }) => (phase === 'idle' || phase === 'preparing') && session.filename);
  const file = useDubView((view) => view.file);
  // The choice is saved through demoDismissed and not in component state; use() reads it here and
  // onDismiss writes it.
  const demoClosed = demoDismissed.use();
  // The file in the view and the name in the session are held separately and can differ, so the
  // preview needs them to match. If the view still has a.mp4 while the session names b.mp4, no
  // address is made; an empty file gets none either.
  const address = useObjectUrl(file?.name === filename && file.size > 0 ? file : null);
  return (
    <div className="mx-auto w-[min(52rem,100%)] px-(--lines-margin) py-14">
      <DubEmptyState
        busy={busy}
        stage={t(stage)}
        localPreview={address ?? undefined}
        onTranscribe={() => void transcribeAgain()}
        onChangeFile={onChangeFile}
        demo={
          !busy &&
          !demoClosed && (
            <DubbingDemo onTry={onChangeFile} onEdit={startDemo} onDismiss={() => demoDismissed.save(true)} />
          )
        }
      />
    </div>
  );
}
