/*
 * Lists the saved voices, either as rows in a side list or, with library set, as a grid of cards.
 * The stored voices are narrowed twice: first to the kinds on offer, then by the search text and
 * the kind filter. Both forms share one row function, so choosing, editing and deleting are wired
 * up in a single place. Choosing and editing go through the speech kinds or the workspace layout,
 * while deleting first parks the voice in state until a dialog is confirmed.
 */
import { Fingerprint } from 'lucide-react';
import { useState } from 'react';
import { SearchField } from '#page/components/search-field.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { Empty } from '#page/components/ui/empty.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { useDeleteProfile } from '#page/components/voices/profile-changes.ts';
import { SEARCH_ABOVE } from '#page/components/voices/voice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { useMomentary } from '#page/lib/hooks/use-momentary.ts';
import { setWorkspace, useWorkspace } from '#page/lib/layout/workspace-layout.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { useSpeechKinds } from '../use-speech-kinds.ts';
import { describedVoice } from '../voices/detail-label.ts';
import { useDeletionQuestion } from '../voices/use-voice-usage.ts';
import { DamageNotice } from './damage-notice.tsx';
import { KindFilter } from './kind-filter.tsx';
import { LibraryList } from './library-list.tsx';
import { ListState } from './list-state.tsx';
import { useFocusKept } from './use-focus-kept.ts';
import { useSpeakingVoice } from './use-speaking-voice.ts';
import { VoiceRow } from './voice-row.tsx';
import { WaysToVoices } from './ways-to-voices.tsx';

interface SavedVoicesProps {
  /**
   * The element that scrolls the list. LibraryList uses it to bring the chosen row into view, and
   * useFocusKept listens on it; it may be null before it is mounted.
   */
  scrollBox: HTMLElement | null;
  /** On a page of their own they stand as cards, and are edited beside them. */
  library?: boolean;
}

/**
 * All hooks stand above the first early return, because React needs them called in the same order
 * on every render. A new one must go there, too.
 */
export function SavedVoices({ scrollBox, library = false }: SavedVoicesProps) {
  const { t } = useTranslation();
  const profiles = useProfiles();
  const remove = useDeleteProfile();
  // In the side list this voice is the chosen one, and LibraryList scrolls to it when it changes.
  const selected = useSpeakingVoice();
  const { editingProfileId } = useWorkspace();
  const { kinds, chooseVoice, editVoice } = useSpeechKinds();
  const [search, setSearch] = useState('');
  const [filter, setFilter] = useState('all');
  // The voice whose deletion is being asked about. The dialog is mounted only while this is set,
  // and nothing is deleted before it is confirmed.
  const [doomed, setDoomed] = useMomentary<VoiceProfile | null>(null);
  useFocusKept(scrollBox, profiles.data);

  // Covers both loading and a failure without earlier data. An error while data is at hand leaves
  // the list standing.
  if (!profiles.data) return <ListState query={profiles} />;
  const voices = profiles.data.filter(({ kind }) => kinds.includes(kind));
  // Nothing saved at all, as opposed to nothing found, which is told further down with the search
  // field still in place.
  if (voices.length === 0)
    return (
      <>
        <DamageNotice list={profileRoutes.list} />
        <Empty icon={<Fingerprint aria-hidden />}>
          <p>{t('clone.no_profiles')}</p>
          {library && <WaysToVoices />}
        </Empty>
      </>
    );

  // Cards can be searched however few they are; the side list gets the field only once it is
  // longer than SEARCH_ABOVE.
  const searchable = library || voices.length > SEARCH_ABOVE;
  // When the field is hidden its old text must not count. Otherwise a list that shrinks below the
  // limit after a search would go on hiding voices, with no field left to empty.
  const matches = matcher(searchable ? search : '');
  // Kinds that have at least one voice, in the order of kinds. With clones only, this has one
  // entry and the filter is not drawn.
  const present = kinds.filter((kind) => voices.some((voice) => voice.kind === kind));
  // Also decides whether the stored filter counts: if the last voice of the filtered kind is
  // deleted and one kind remains, the others show again instead of an empty list.
  const filterable = searchable && present.length > 1;
  // A voice has to pass the kind filter and the search. The search tries name, instruction and
  // spoken words first, and the described details only if those fail.
  const found = voices.filter(
    ({ kind, name, instruct, ref_text: said }) =>
      (!filterable || filter === 'all' || kind === filter) &&
      // Only where nothing else is found: naming its details takes time in a long list.
      (matches(name, instruct, said) || matches(instruct && describedVoice(t, instruct))),
  );

  // Among the cards the voice being edited is marked before the speaking one: with a being edited
  // and b speaking, a is marked, and b again once the editing ends. The side list marks the
  // speaking voice alone.
  const row = (voice: VoiceProfile) => (
    <VoiceRow
      card={library}
      voice={voice}
      chosen={voice.id === ((library && editingProfileId) || selected)}
      onChoose={(chosen) => {
        // Ends the editing first, or among the cards the edited voice would keep the mark over the
        // one just chosen.
        setWorkspace({ editingProfileId: null });
        chooseVoice(chosen);
      }}
      onEdit={library ? ({ id }) => setWorkspace({ editingProfileId: id, panel: null }) : editVoice}
      onDelete={setDoomed}
    />
  );

  return (
    <>
      <DamageNotice list={profileRoutes.list} />
      {searchable && (
        <div
          className={cn(
            'sticky top-0 z-10 pb-2',
            library ? 'flex flex-wrap items-center gap-4 bg-background px-3 pt-5' : 'grid gap-2 bg-sidebar',
          )}
        >
          <div className={library ? 'w-72 max-w-full' : undefined}>
            <SearchField label={t('common.search')} value={search} onValueChange={setSearch} />
          </div>
          {filterable && (
            <ToggleGroup
              size="sm"
              className="flex-wrap"
              aria-label={t('clone.saved_profiles')}
              value={[filter]}
              onValueChange={([next]) => next && setFilter(next)}
            >
              <ToggleGroupItem value="all">{t('projects.all')}</ToggleGroupItem>
              <KindFilter kinds={present} named={library} />
            </ToggleGroup>
          )}
        </div>
      )}
      {found.length === 0 && (
        <output className={cn('text-muted-foreground', library ? 'px-3' : 'px-2')}>{t('common.no_matches')}</output>
      )}
      {library ? (
        <ul className="grid grid-cols-[repeat(auto-fill,minmax(min(16.25rem,100%),1fr))] gap-1 pb-6">
          {found.map((voice) => (
            // A card out of sight costs nothing.
            <li key={voice.id} className="[contain-intrinsic-block-size:auto_6.5rem] [content-visibility:auto]">
              {row(voice)}
            </li>
          ))}
        </ul>
      ) : (
        <LibraryList items={found} scrollBox={scrollBox} chosen={selected}>
          {row}
        </LibraryList>
      )}
      {doomed && (
        <DeleteQuestion voice={doomed} onClose={() => setDoomed(null)} onConfirm={() => remove.mutate(doomed.id)} />
      )}
    </>
  );
}

interface DeleteQuestionProps {
  voice: VoiceProfile;
  /**
   * Runs on any change of the dialog's open state, and takes the question away by clearing the
   * parked voice.
   */
  onClose: () => void;
  onConfirm: () => void;
}

/**
 * A component of its own because useDeletionQuestion is a hook that needs a voice: SavedVoices
 * could not call it only at times, but can mount this only while there is something to ask.
 */
function DeleteQuestion({ voice, onClose, onConfirm }: DeleteQuestionProps) {
  const { t } = useTranslation();
  return (
    <ConfirmDialog
      open
      onOpenChange={onClose}
      title={t('clone.delete_profile')}
      description={useDeletionQuestion(voice)}
      confirmLabel={t('common.delete')}
      onConfirm={onConfirm}
    />
  );
}
