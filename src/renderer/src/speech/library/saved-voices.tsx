import { Fingerprint } from 'lucide-react';
import { useState } from 'react';
import { SearchField } from '#page/components/search-field.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { setWorkspace } from '#page/lib/layout/workspace-layout.ts';
import type { VoiceProfile } from '#page/lib/voices/profile-requests.ts';
import { useDeleteProfile, useProfiles } from '#page/lib/voices/profiles.ts';
import { selectCloneProfile } from '#page/lib/voices/reference-clip.ts';
import { openTake } from '../takes/take-memory.ts';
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
  const { navigate } = usePages();
  const profiles = useProfiles();
  const remove = useDeleteProfile();
  const selected = useCloneSetting('selectedProfileId');
  const [search, setSearch] = useState('');
  const [doomed, setDoomed] = useState<VoiceProfile | null>(null);

  if (!profiles.data) return <ListState query={profiles} />;
  // Designed voices are chosen where they are designed.
  const voices = profiles.data.filter(({ kind }) => kind === 'clone');
  if (voices.length === 0)
    return (
      <Empty icon={<Fingerprint aria-hidden />}>
        <p>{t('clone.no_profiles')}</p>
      </Empty>
    );

  const searchable = voices.length > SEARCH_ABOVE;
  const query = searchable ? search.trim().toLocaleLowerCase() : '';
  const found = query ? voices.filter((voice) => matches(voice, query)) : voices;

  const choose = (voice: VoiceProfile) => {
    selectCloneProfile(voice);
    runRendererTask('Reuse take in voice cloning', () => navigate('/clone'));
  };
  const edit = ({ id }: VoiceProfile) => {
    openTake(null);
    setWorkspace({ editingProfileId: id, panel: null });
    runRendererTask('Use saved voice in cloning', () => navigate('/clone'));
  };
  const row = (voice: VoiceProfile) => (
    <VoiceRow voice={voice} chosen={voice.id === selected} onChoose={choose} onEdit={edit} onDelete={setDoomed} />
  );

  return (
    <>
      {searchable && (
        <div className="sticky top-0 z-10 bg-sidebar pb-2">
          <SearchField label={t('common.search')} value={search} onValueChange={setSearch} />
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
