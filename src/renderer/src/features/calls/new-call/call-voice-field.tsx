/*
 * Lets somebody pick the voice for a call from the list handed in, with links below to the pages
 * for personas and design. The choice isn't kept here: the picked id goes up through `onChange`
 * and comes back as `voice`. With no voices to offer, a sentence takes the place of the select.
 */
import { useMemo } from 'react';
import { VoiceSelect, type VoiceOption } from '#page/components/voices/voice-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import type { VoiceProfile } from '#shared/wire/voices.ts';

const link = 'rounded-sm text-foreground underline underline-offset-3';

interface CallVoiceFieldProps {
  voices: readonly VoiceProfile[];
  voice: VoiceProfile | undefined;
  onChange: (id: string) => void;
}

export function CallVoiceField({ voices, voice, onChange }: CallVoiceFieldProps) {
  const { t } = useTranslation();
  // Only the kind `design` is told apart: a profile of whatever other kind is labelled as
  // verified, so a new kind needs a case of its own here.
  const options = useMemo(
    () =>
      voices.map(({ id, name, kind, image_url }): VoiceOption => ({
        value: id,
        label: name,
        imageUrl: image_url,
        detail: t(kind === 'design' ? 'calls.voice_designed' : 'calls.voice_verified'),
      })),
    [voices, t],
  );
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-1.5">
      <span className="font-medium">{t('calls.voice_label')}</span>
      {options.length > 0 ? (
        <VoiceSelect
          menuPortal
          ariaLabel={t('calls.voice_label')}
          placeholder={t('calls.voice_placeholder')}
          options={options}
          value={voice?.id ?? ''}
          onChange={onChange}
        />
      ) : (
        <p>{t('calls.voice_none')}</p>
      )}
      <p className="text-xs text-muted-foreground">
        {t('calls.voice_rule')}{' '}
        <PageLink to="/personas" className={link}>
          {t('calls.verify_voice')}
        </PageLink>
        {' · '}
        <PageLink to="/design" className={link}>
          {t('calls.design_voice')}
        </PageLink>
      </p>
    </div>
  );
}
