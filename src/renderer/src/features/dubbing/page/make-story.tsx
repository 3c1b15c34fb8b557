/*
 * Hands the dub's lines over as a story draft and then opens the stories page. A click first looks
 * at the stories draft: an occupied one brings up the confirm dialog, while a free one goes
 * straight to the same create step. The session and the draft are read at the moment of the click;
 * the hooks only settle whether the button shows and whether it can be pressed.
 */
import { BookOpenText } from 'lucide-react';
import { useState } from 'react';
import { DisabledReason } from '#page/components/disabled-reason.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { canCreateStoryFromDub, loadDubIntoStories, storiesDraftOccupied } from '#page/lib/dubbing/dub-to-story.ts';
import { dubSession, useDub } from '#page/lib/dubbing/dub-session.ts';
import { sentLines } from '#page/lib/dubbing/sent-lines.ts';
import { longformSession, useNarrating } from '#page/lib/longform/longform-session.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';

/** Goes on with the dub's lines as a story of many voices. */
export function MakeStory() {
  const { t } = useTranslation();
  const { hasPage, navigate } = usePages();
  const possible = useDub(canCreateStoryFromDub);
  const rendering = useNarrating();
  const { data: profiles, isError } = useProfiles();
  const [asking, setAsking] = useState(false);
  // All hooks stand above this return, since React needs them in the same order on each render.
  if (!possible || !hasPage('/stories')) return null;

  function create() {
    const options = { profiles, unknownSpeakerLabel: t('dubWorkspace.storySpeaker') };
    // Until the profiles have loaded, or when the hand-over reports no success, the page doesn't
    // change, so nobody is sent to a story that wasn't filled.
    if (profiles && loadDubIntoStories(sentLines(dubSession.getState()), options))
      runRendererTask('Create Story from dub', () => navigate('/stories'));
  }
  const label = t('dubWorkspace.createStory');
  const missing = profiles ? null : t(isError ? 'common.error' : 'common.loading');
  // A running narration is named before missing profiles. With neither, the reason is null, and
  // that alone enables the button.
  const reason = rendering ? t('dubWorkspace.storyBusy') : missing;
  return (
    <>
      <DisabledReason reason={reason}>
        {(description) => (
          <Button
            variant="ghost"
            size="sm"
            aria-describedby={description}
            title={label}
            disabled={reason !== null}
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
