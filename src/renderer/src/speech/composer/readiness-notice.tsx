/*
 * Tells in one line why no take can be made and sets beside it the controls that lead on. The
 * blocker chooses both: a missing engine, a missing reference and an engine that can't clone have
 * controls of their own, while a missing text has words alone. For an engine that can't clone, the
 * way on is the design page where that can be used, and otherwise the link to set up an engine.
 */
import { SetUpLink } from '#page/components/models/engine-notice.tsx';
import { ReadyEngine } from '#page/components/models/ready-engine.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { useEngines } from '#page/lib/engines/engines.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import type { CloneBlocker } from '../generation/generation-provider.tsx';
import { speechKinds } from '../speech-kinds.ts';
import { showVoiceSample } from '../takes/take-memory.ts';
import { CloningEngines } from './cloning-engines.tsx';

/**
 * Partial on purpose: a blocker without an entry gets the loading text and no controls.
 */
const REASONS: Partial<Record<CloneBlocker, PlainKey>> = {
  cloning: 'convert.cloning_required',
  engine: 'engines.none_ready_title',
  reference: 'tts_errors.upload_or_select',
  text: 'tts_errors.enter_text',
};

interface CloneReadinessNoticeProps {
  /** Names the line for the button that it explains. */
  id: string;
  blocker: CloneBlocker;
  /** The demo voice is chosen while nothing can speak. */
  demo: boolean;
}

/** Why no take can be made now, and the next step. */
export function CloneReadinessNotice({ id, blocker, demo }: CloneReadinessNoticeProps) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  const { activeTts } = useEngines();
  const { path, title } = speechKinds.design;
  // Compares with `false`, so an engine that doesn't tell whether it designs voices counts as one
  // that does. The page has to exist too, or the link would lead nowhere.
  const designs = blocker === 'cloning' && activeTts?.supports_voice_design !== false && hasPage(path);
  // The first match wins: with `demo` and the blocker `engine` the demo's own text shows, but with
  // `demo` and `text` the usual request for a text does.
  const reason = designs
    ? 'clone.cannotCloneUseDesign'
    : demo && blocker === 'engine'
      ? 'demo.prerendered_chip'
      : (REASONS[blocker] ?? 'preferences.loading');
  return (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1 text-muted-foreground">
      <output id={id}>{t(reason)}</output>
      {blocker === 'engine' && <ReadyEngine />}
      {blocker === 'reference' && (
        <>
          <Button variant="ghost" size="xs" onClick={showVoiceSample}>
            {t('clone.reference_audio')}
          </Button>
          <Button variant="ghost" size="xs" onClick={() => setWorkspace({ libraryOpen: true, libraryTab: 'voices' })}>
            {t('clone.saved_profiles')}
          </Button>
        </>
      )}
      {blocker === 'cloning' && !demo && (
        <>
          {designs && (
            <Button variant="outline" size="sm" render={<PageLink to={path} />}>
              {t(title)}
            </Button>
          )}
          <CloningEngines />
          {!designs && <SetUpLink family="tts" />}
        </>
      )}
    </div>
  );
}
