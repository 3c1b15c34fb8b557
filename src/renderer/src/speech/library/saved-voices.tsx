import { Fingerprint } from 'lucide-react';
import { useState } from 'react';
import { SearchField } from '#page/components/search-field.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useDeleteProfile } from '#page/components/voices/profile-changes.ts';
import { useTranslation } from '#page/i18n/index.ts';
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { PROFILES_PATH, type VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { useSpeechKinds } from '../use-speech-kinds.ts';
import { DamageNotice } from './damage-notice.tsx';
import { KindFilter } from './kind-filter.tsx';
import { LibraryList } from './library-list.tsx';
import { ListState } from './list-state.tsx';
import { VoiceRow } from './voice-row.tsx';

/** With more voices there is a field to search them. */
const SEARCH_ABOVE = 4;

/** By its name, its style and what its clip says. */
function matches({ name, instruct, ref_text }: VoiceProfile, query: string): boolean {
  return [name, instruct ?? '', ref_text ?? ''].join(' ').toLocaleLowerCase().includes(query);
}

export function SavedVoices({ scrollBox }: { scrollBox: HTMLElement | null }) {
  const { t } = useTranslation();
  const profiles = useProfiles();
  const remove = useDeleteProfile();
  const selected = useCloneSetting('selectedProfileId');
  const { kinds, chooseVoice, editVoice } = useSpeechKinds();
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState('all');
  const [doomed, setDoomed] = useState<VoiceProfile | null>(null);

  if (!profiles.data) return <ListState query={profiles} />;
  const voices = profiles.data.filter(({ kind }) => kinds.includes(kind));
  if (voices.length === 0)
    return (
      <>
        <DamageNotice path={PROFILES_PATH} />
        <Empty icon={<Fingerprint aria-hidden />}>
          <p>{t('clone.no_profiles')}</p>
        </Empty>
      </>
    );

  const searchable = voices.length > SEARCH_ABOVE;
  const query = searchable ? search.trim().toLocaleLowerCase() : '';
  const present = kinds.filter((kind) => voices.some((voice) => voice.kind === kind));
  const filterable = searchable && present.length > 1;
  const found = voices.filter(
    (voice) => (!filterable || filter === 'all' || voice.kind === filter) && (!query || matches(voice, query)),
  );

  const row = (voice: VoiceProfile) => (
    <VoiceRow
      voice={voice}
      chosen={voice.id === selected}
      onChoose={chooseVoice}
      onEdit={editVoice}
      onDelete={setDoomed}
    />
  );

  return (
    <>
      <DamageNotice path={PROFILES_PATH} />
      {searchable && (
        <div className="sticky top-0 z-10 grid gap-2 bg-sidebar pb-2">
          <SearchField label={t('common.search')} value={search} onValueChange={setSearch} />
          {filterable && (
            <ToggleGroup
              size="sm"
              aria-label={t('clone.saved_profiles')}
              value={[filter]}
              onValueChange={([next]) => next && setFilter(next)}
            >
              <ToggleGroupItem value="all">{t('projects.all')}</ToggleGroupItem>
              <KindFilter kinds={present} />
            </ToggleGroup>
          )}
        </div>
      )}
      {found.length === 0 && <output className="px-2 text-muted-foreground">{t('common.no_matches')}</output>}
      <LibraryList items={found} scrollBox={scrollBox}>
        {row}
      </LibraryList>
      {doomed && (
        <ConfirmDialog
          open
          onOpenChange={() => setDoomed(null)}
          title={t('clone.delete_profile')}
          description={t('clone.delete_profile_confirm', { name: doomed.name })}
          confirmLabel={t('common.delete')}
          onConfirm={() => remove.mutate(doomed.id)}
        />
      )}
    </>
  );
}
