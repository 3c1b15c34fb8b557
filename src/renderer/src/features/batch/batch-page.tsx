/*
 * Lays out the batch page: the order is put together in the sidebar and its jobs are listed beside
 * it. Films, languages, voice and background setting come from the shared order store, and the
 * button in the footer sends them with sendOrder. The watch folder gets the same languages, voice
 * and background setting, so one set of choices serves both ways of adding films.
 */
import { Layers } from 'lucide-react';
import { useRef } from 'react';
import { DisabledReason, firstReason } from '#page/components/disabled-reason.tsx';
import { EngineSetupNotice, NotReadyNotice, SetUpLink } from '#page/components/models/engine-notice.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useEngineSetup } from '#page/components/models/use-engine-setup.ts';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { refreshBatchJobs } from '#page/lib/backend/batch-jobs.ts';
import { useLeaving } from '#page/lib/pages/use-leaving.ts';
import { useMissingModel } from '#page/lib/transcripts/missing-model.ts';
import { BatchJobs } from './jobs/job-list.tsx';
import { OrderedFilms } from './order/films.tsx';
import { OrderedLanguages } from './order/languages.tsx';
import { changeOrder, languageCodes, sendOrder, useBatchOrder } from './order/order.ts';
import { useActiveTranslator } from './order/use-active-translator.ts';
import { OrderedVoice } from './order/voice.tsx';
import { leaveWatch } from './watch/watch.ts';
import { WatchFolder } from './watch/watch-folder.tsx';

function showNewJobs(): void {
  // Switches to the active view, so that jobs added by the watch folder show even if finished or
  // failed ones were being looked at.
  changeOrder({ view: 'active' });
  void refreshBatchJobs();
}

/** Many films dubbed into several languages, without anybody waiting for them. */
export function BatchPage() {
  const { t } = useTranslation();
  const { files, languages, voice, keepBackground, sending } = useBatchOrder();
  const translator = useActiveTranslator();
  const setup = useEngineSetup('batch');
  const missingModel = useMissingModel();
  // Shared by two distant parts: OrderedFilms receives it for its file input, and the job list's
  // request for videos clicks that input. Without a mounted input the click does nothing.
  const chooser = useRef<HTMLInputElement>(null);
  useLeaving(leaveWatch);
  // Anything but null disables the button and explains why. With an engine ready, two films, one
  // language and a ready translator, no condition holds. A missing transcription model isn't among
  // them: it shows a notice in the footer and doesn't block the order.
  const reason = firstReason([
    [setup.blocked, t('engines.none_ready_title')],
    [files.length === 0, t('disabledReason.files_required')],
    [languages.length === 0, t('disabledReason.languages_required')],
    [!translator.isReady, t('disabledReason.translation_not_ready')],
  ]);
  // While an order is being sent, the reason is held back and the button shows that it is busy;
  // sending alone keeps it disabled then, so a second click can't send the order twice. The watch
  // folder is disabled just by a blocked engine setup, not by an empty film list, since its films
  // don't come from this order.
  const foot = (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-3 py-1 ps-2 pe-4">
      {/* Nobody is there to mend a draft: each film would fail, and a night be lost. */}
      {missingModel && <NotReadyNotice title={missingModel} action={<SetUpLink family="asr" />} />}
      <DisabledReason reason={sending ? null : reason} className="w-full">
        {(description) => (
          <Button
            size="lg"
            className="w-full"
            disabled={sending || reason !== null}
            aria-busy={sending}
            aria-describedby={description}
            onClick={() => void sendOrder()}
          >
            {sending && <Spinner />}
            {sending ? t('common.loading') : t('batch.add_to_queue')}
          </Button>
        )}
      </DisabledReason>
      <EngineSetupNotice setup={setup} compact />
      <WatchFolder
        langs={languageCodes(languages)}
        voiceId={voice}
        preserveBg={keepBackground}
        disabled={setup.blocked}
        onAdded={showNewJobs}
      />
    </div>
  );
  return (
    <div className="flex page-flow page-part flex-1 @max-[40rem]/workspace:flex-col">
      <SecondarySidebar
        title={t('nav.batch_dub')}
        icon={<Layers aria-hidden />}
        size="wide"
        className="grid content-start gap-6 px-4"
        footer={foot}
      >
        <OrderedFilms chooser={chooser} />
        <OrderedLanguages translator={translator} />
        <OrderedVoice />
      </SecondarySidebar>
      <div className="flex page-part min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1>{t('nav.batch_dub')}</h1>
        </WorkspaceHeader>
        <div className="page-scroll flex-1 px-6 @max-[30rem]/workspace:ps-3">
          <BatchJobs onAddVideos={() => chooser.current?.click()} />
        </div>
      </div>
    </div>
  );
}
