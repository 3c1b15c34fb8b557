/*
 * Draws one side of the comparison: a search field, the list of voices and a card with the chosen
 * voice and its take. The side number picks this side's entry from the pairs in the store, and
 * changes go back through onSide, which leaves the other entry alone. The voice itself comes from
 * the parent, which looks it up by id.
 */
import { SearchField } from '#page/components/search-field.tsx';
import { WaveformPlayer } from '#page/components/media/waveform-player.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Card, CardContent } from '#page/components/ui/card.tsx';
import { VoiceList } from '#page/components/voices/voice-list.tsx';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { onSide, setComparison, useComparison, type Side } from './comparison-state.ts';
import type { ComparisonVoice } from './comparison-voices.ts';
import { SIDES } from './use-comparison-run.ts';

interface ComparisonSideProps {
  side: Side;
  voices: readonly ComparisonVoice[];
  /**
   * Undefined while nothing is chosen or the stored id matches no voice; the card then asks for a
   * choice.
   */
  voice: ComparisonVoice | undefined;
  /**
   * Locks the search and the list while takes are made, so the voice can't change under a running
   * take.
   */
  busy: boolean;
}

/** One of the two voices, and what it has said. */
export function ComparisonSide({ side, voices, voice, busy }: ComparisonSideProps) {
  const { t } = useTranslation();
  const { searches, urls } = useComparison();
  // An empty address means no take yet. The address is also the player's key, so a new take gets a
  // fresh player instead of the old one's state.
  const [name, url] = [t(SIDES[side]), urls[side]];
  // A take belongs to the voice that spoke it, so a new choice clears this side's address, and
  // setComparison then frees the sound. The other side's take stays and can still be played.
  const choose = (id: string) => {
    setComparison('voices', onSide(side, id));
    setComparison('urls', onSide(side, ''));
  };
  return (
    <section aria-label={name} className="grid grid-cols-[minmax(0,1fr)] content-start gap-2">
      <SectionLabel>{name}</SectionLabel>
      <SearchField
        label={t('common.named', { action: t('compare.select_voice'), name })}
        placeholder={t('preferences.search')}
        value={searches[side]}
        disabled={busy}
        onValueChange={(text) => setComparison('searches', onSide(side, text))}
      />
      <VoiceList
        label={name}
        voices={voices}
        value={voice?.id}
        query={searches[side]}
        disabled={busy}
        className="h-47 content-start [@media(max-height:45rem)]:h-28"
        onSelect={choose}
      />
      <Card className="mt-2">
        <CardContent className="grid grid-cols-[minmax(0,1fr)] gap-2">
          <div className="flex min-w-0 items-center gap-2">
            {voice && <ProfileAvatar name={voice.name} imageUrl={voice.imageUrl} />}
            <span dir="auto" className="truncate text-base font-medium">
              {voice?.name ?? t('compare.select_voice')}
            </span>
          </div>
          <div className="flex h-12 items-center">
            {url ? (
              <WaveformPlayer key={url} src={url} source={`compare-${side}`} height={48} />
            ) : (
              <span className="text-muted-foreground">{t('compare.no_audio')}</span>
            )}
          </div>
        </CardContent>
      </Card>
    </section>
  );
}
