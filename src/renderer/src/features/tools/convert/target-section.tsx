/*
 * Shows the voices that a recording can be given to, with a search field above them, or a sentence
 * in their place if there are none. The choice and the search text belong to the parent and come
 * back as props.
 */
import { Fingerprint } from 'lucide-react';
import { SearchField } from '#page/components/search-field.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { VoiceList } from '#page/components/voices/voice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

interface TargetSectionProps {
  /**
   * Already narrowed by the parent to those that fit the mode. The search is applied further down,
   * in `VoiceList`, so a search without a match doesn't empty this list and take the search field
   * away while someone types.
   */
  voices: readonly VoiceProfile[];
  /** Said where there is no voice to choose. */
  none: string;
  /** Why the chosen voice isn't among them. */
  hint: string | null;
  /**
   * Can name a voice that isn't in `voices`, as the choice outlasts a change of mode.
   */
  value: string;
  search: string;
  onSearch: (text: string) => void;
  onSelect: (id: string) => void;
}

/** Whose voice it gets. */
export function TargetSection({ voices, none, hint, value, search, onSearch, onSelect }: TargetSectionProps) {
  const { t } = useTranslation();
  return (
    <section aria-label={t('convert.target_voice')} className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <SectionLabel>
          <Fingerprint aria-hidden />
          {t('convert.target_voice')}
        </SectionLabel>
        {voices.length > 0 && (
          <div className="max-w-full min-w-56">
            <SearchField
              label={t('convert.pick_voice')}
              className="field-sizing-content"
              value={search}
              onValueChange={onSearch}
            />
          </div>
        )}
      </div>
      {voices.length === 0 ? (
        <p className="text-muted-foreground">{none}</p>
      ) : (
        <VoiceList
          label={t('convert.target_voice')}
          voices={voices.map(({ id, name, image_url }) => ({ id, name, imageUrl: image_url }))}
          value={value}
          query={search}
          className="@md:grid-cols-2 @xl:grid-cols-3"
          onSelect={onSelect}
        />
      )}
      {voices.length > 0 && <output className="text-muted-foreground empty:hidden">{hint}</output>}
    </section>
  );
}
