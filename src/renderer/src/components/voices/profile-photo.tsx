/*
 * Shows a portrait inside a label around a hidden file input, so that a click anywhere on it opens
 * the file chooser. Chosen and dropped files both go through take, which checks them before the
 * caller's onFile gets them. Saving is up to the caller, who sets busy meanwhile to show a spinner
 * and disable the input.
 */
import { Camera } from 'lucide-react';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useFileDrop } from '#page/lib/hooks/use-file-drop.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { acceptProfileImage, PROFILE_IMAGE_ACCEPT } from './profile-image.ts';
import { VoicePortrait } from './voice-portrait.tsx';
import { ProfileAvatar } from './profile-avatar.tsx';

interface ProfilePhotoProps {
  name: string;
  imageUrl?: string | null | undefined;
  onFile: (file: File) => void;
  busy?: boolean;
  label?: string;
  large?: boolean;
  className?: string;
}

/** A voice's portrait, which is also the way to another: it is clicked, or a picture is dropped on it. */
export function ProfilePhoto({
  name,
  imageUrl,
  onFile,
  busy = false,
  label,
  large = false,
  className,
}: ProfilePhotoProps) {
  const { t } = useTranslation();
  // A refused file ends here: acceptProfileImage has told the user, and onFile isn't called.
  const take = (file: File) => void acceptProfileImage(file).then((accepted) => accepted && onFile(file));
  const { over, dropProps } = useFileDrop(take);
  const title = label ?? t('cloneFlow.change_photo');
  // With neither a name nor a picture there is nothing to cover, so the camera shows all the time.
  // Otherwise it appears on hover, keyboard focus or a drag. A name of spaces counts as none.
  const blank = !name.trim() && !imageUrl;
  return (
    <label
      title={title}
      className={cn(
        large ? 'size-24' : 'size-16',
        'group/photo relative inline-grid shrink-0 rounded-full has-focus-visible:outline-2 has-focus-visible:outline-offset-2 has-focus-visible:outline-ring',
        busy && 'pointer-events-none',
        className,
      )}
      {...dropProps}
    >
      {large ? (
        <VoicePortrait name={name} imageUrl={imageUrl} />
      ) : (
        <ProfileAvatar name={name} imageUrl={imageUrl} className="size-full text-base" />
      )}
      <span
        aria-hidden
        className={cn(
          'absolute inset-0 grid place-items-center rounded-full transition-opacity',
          blank ? 'bg-secondary hover:bg-sidebar-row-active' : 'bg-black/55 text-white',
          !blank &&
            !busy &&
            !over &&
            'opacity-0 group-hover/photo:opacity-100 group-has-focus-visible/photo:opacity-100',
          over && 'ring-2 ring-ring',
        )}
      >
        {busy ? <Spinner /> : <Camera className="size-1/3 max-h-5" />}
      </span>
      <input
        type="file"
        accept={PROFILE_IMAGE_ACCEPT}
        aria-label={title}
        disabled={busy}
        className="sr-only"
        onChange={({ currentTarget }) => {
          // Taken out before the value is cleared, because clearing empties the input's file list.
          // Without a chosen file this is undefined.
          const [file] = currentTarget.files ?? [];
          // The same file can be chosen again.
          currentTarget.value = '';
          if (file) take(file);
        }}
      />
    </label>
  );
}
