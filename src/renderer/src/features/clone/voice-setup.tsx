/*
 * Lists the saved voices that isCloneVoice accepts as plain buttons, with a way back above them. A
 * press selects the voice and then reports to the parent through onChosen; this component keeps no
 * state of its own.
 */
import { Button } from '#page/components/ui/button.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { isCloneVoice } from './generation/clone-readiness.ts';
import { selectCloneProfile } from './reference-clip.ts';

interface VoiceSetupProps {
  onChosen: () => void;
  onBack: () => void;
}

/** Where a voice is chosen, or made from a clip. */
export function VoiceSetup({ onChosen, onBack }: VoiceSetupProps) {
  const { t } = useTranslation();
  // Without data the list is empty, so the heading and the back button still show, with nothing
  // below them.
  const { data: profiles = [] } = useProfiles();
  return (
    <div className="grid justify-items-start gap-4 py-6">
      <Button variant="ghost" onClick={onBack}>
        {t('preferences.back')}
      </Button>
      <h2 className="text-xl font-semibold">{t('cloneFlow.choose_voice')}</h2>
      {profiles.filter(isCloneVoice).map((voice) => (
        <Button
          key={voice.id}
          variant="outline"
          onClick={() => {
            // The voice is handed over before the parent hears of it, so that onChosen runs after
            // the selection was made.
            selectCloneProfile(voice);
            onChosen();
          }}
        >
          <ProfileAvatar name={voice.name} imageUrl={voice.image_url} />
          {voice.name}
        </Button>
      ))}
    </div>
  );
}
