import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { PortraitSearch } from './portrait-search.tsx';
import { ProfilePhoto } from './profile-photo.tsx';
import { useProfileImageSave } from './use-profile-image-save.ts';

interface ProfileImageEditorProps {
  profile: VoiceProfile;
  /** At the head of a pane that is about this voice alone. */
  large?: boolean;
  /** What is known of the voice, below its name. */
  children?: ReactNode;
}

/** A saved voice's name and portrait; another picture is saved at once. */
export function ProfileImageEditor({ profile, large = false, children }: ProfileImageEditorProps) {
  const { t } = useTranslation();
  const { busy, save } = useProfileImageSave(profile);
  const { name, image_url } = profile;
  return (
    <div className={cn('flex', large ? 'items-center gap-4' : 'items-start gap-3')}>
      <ProfilePhoto large={large} name={name} imageUrl={image_url} busy={busy} onFile={save} />
      <div className={cn('grid min-w-0 flex-1', large ? 'gap-1.5' : 'gap-0.5')}>
        <p
          dir="auto"
          className={cn('truncate text-page-start', large ? 'text-xl font-semibold' : 'font-medium')}
          title={name}
        >
          {name}
        </p>
        {children}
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
