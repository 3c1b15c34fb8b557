import { useTranslation } from '#page/i18n/index.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { PortraitSearch } from './portrait-search.tsx';
import { ProfilePhoto } from './profile-photo.tsx';
import { useProfileImageSave } from './use-profile-image-save.ts';

/** A saved voice's name and portrait; another picture is saved at once. */
export function ProfileImageEditor({ profile }: { profile: VoiceProfile }) {
  const { t } = useTranslation();
  const { busy, save } = useProfileImageSave(profile);
  const { name, image_url } = profile;
  return (
    <div className="flex items-start gap-3">
      <ProfilePhoto name={name} imageUrl={image_url} busy={busy} onFile={save} />
      <div className="grid min-w-0 flex-1 gap-0.5">
        <p dir="auto" className="truncate text-page-start font-medium" title={name}>
          {name}
        </p>
        <PortraitSearch
          name={name}
          hint={busy ? t('preferences.loading') : t('cloneFlow.photo_hint')}
          disabled={busy}
          onSelect={save}
        />
      </div>
    </div>
  );
}
