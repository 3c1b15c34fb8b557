/*
 * Draws one saved voice as a card with three separate actions: choosing it, changing its picture
 * and opening it for editing. Choosing is left to the parent through onChoose, while the picture
 * is saved by a hook bound to this profile and editing is requested through the shared workspace
 * state.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Check, Pencil } from 'lucide-react';
import { ProfilePhoto } from '#page/components/voices/profile-photo.tsx';
import { useProfileImageSave } from '#page/components/voices/use-profile-image-save.ts';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { dateFormat } from '#page/lib/format/formatters.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { languageOptions } from '#page/lib/languages/language-options.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

interface VoiceCardProps {
  profile: VoiceProfile;
  current: boolean;
  onChoose: () => void;
}

/** A saved voice to choose: the whole card does, but for the picture, which can be changed. */
export function VoiceCard({ profile, current, onChoose }: VoiceCardProps) {
  const { t, i18n } = useTranslation();
  const { busy, save } = useProfileImageSave(profile);
  const { name, image_url, language, created_at } = profile;
  const created = stampToMs(created_at);
  // Entries that don't apply come out as false, undefined or an empty text, and the filter drops
  // them. With the language 'Auto' and no readable date nothing remains, and the second line isn't
  // rendered at all. The date is compared with null because a time of 0 would count as false.
  const about = [
    language && language !== 'Auto' && languageOptions([language], i18n.language, '')[0]?.label,
    created !== null && dateFormat(i18n.language).format(created),
  ].filter(Boolean);
  // Buttons can't be nested, so the one that chooses is a sibling stretched over the whole card.
  // What comes later and is positioned lies above it: the text lets the pointer through to it, and
  // the pencil takes its own clicks. Without `relative` on the pencil, the stretched button would
  // cover it.
  return (
    <div
      className={cn(
        'pointable relative flex h-17 items-center gap-3 rounded-lg border bg-card px-3 transition-colors hover:bg-muted',
        current && 'border-icon-muted',
      )}
    >
      <button
        type="button"
        aria-label={name}
        aria-current={current || undefined}
        className="absolute inset-0 cursor-default rounded-lg"
        onClick={onChoose}
      />
      <ProfilePhoto
        name={name}
        imageUrl={image_url}
        busy={busy}
        label={`${t('cloneFlow.change_photo')}: ${name}`}
        className="size-10 [&_[data-slot=profile-avatar]]:text-xs"
        onFile={save}
      />
      <span className="pointer-events-none relative min-w-0 flex-1">
        <span className="flex items-center gap-1.5">
          <span dir="auto" className="truncate font-medium" title={name}>
            {name}
          </span>
          {current && <Check aria-label={t('cloneFlow.current')} className="size-3.5" />}
        </span>
        {about.length > 0 && <span className="block truncate text-xs text-muted-foreground">{joinFacts(about)}</span>}
      </span>
      <IconTool
        label={`${t('clone.edit_voice')}: ${name}`}
        hint={t('clone.edit_voice')}
        className="relative on-pointing"
        onClick={() => setWorkspace({ editingProfileId: profile.id, panel: null })}
      >
        <Pencil />
      </IconTool>
    </div>
  );
}
