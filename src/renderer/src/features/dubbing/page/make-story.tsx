import { BookOpenText } from 'lucide-react';
import { useState } from 'react';
import { useStore } from 'zustand';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { canCreateStoryFromDub, loadDubIntoStories, storiesDraftOccupied } from '#page/lib/dubbing/dub-to-story.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { sentLines } from '#page/lib/dubbing/sent-lines.ts';
import { longformSession } from '#page/lib/longform/longform-session.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';

/** Goes on with the dub's lines as a story of many voices. */
export function MakeStory() {
  const { t } = useTranslation();
  const { hasPage, navigate } = usePages();
  const possible = useDub(canCreateStoryFromDub);
  const rendering = useStore(longformSession, ({ active }) => active !== null);
  const { data: profiles } = useProfiles();
  const [asking, setAsking] = useState(false);
  if (!possible || !hasPage('/stories')) return null;

  function create() {
    const options = { profiles, unknownSpeakerLabel: t('dubWorkspace.storySpeaker') };
    if (profiles && loadDubIntoStories(sentLines(dubSession.getState()), options))
      runRendererTask('Create Story from dub', () => navigate('/stories'));
  }
  const label = t('dubWorkspace.createStory');
  return (
    <>
      <DisabledReason reason={rendering ? t('dubWorkspace.storyBusy') : null}>
        {(reason) => (
          <Button
            variant="ghost"
            size="sm"
            aria-describedby={reason}
            title={label}
            disabled={rendering || !profiles}
            className="text-muted-foreground hover:text-foreground"
            onClick={() =>
              storiesDraftOccupied(longformSession.getState().drafts.stories) ? setAsking(true) : create()
            }
          >
            <BookOpenText aria-hidden />
            <span className="@max-[48rem]/workspace:sr-only">{label}</span>
          </Button>
        )}
      </DisabledReason>
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={label}
        description={t('dubWorkspace.createStoryConfirm')}
        confirmLabel={label}
        onConfirm={create}
      />
    </>
  );
}
