/*
 * Lets somebody pick a saved voice or add a new one from a clip. The profiles are filtered down to
 * usable voices once and passed to the saved list, which searches, sorts and draws them; choosing
 * one stores the choice and then calls onChosen. The part for adding a voice shows whether or not
 * the profiles have loaded. The sort order outlasts the component in storage, the search text
 * doesn't.
 */
import { ArrowLeft, Plus, Users } from 'lucide-react';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { ReferenceSourcePicker } from '#page/components/voices/reference-source-picker.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { VirtualList } from '#page/components/ui/virtual-list.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useCloneSetting } from '#page/lib/clone-settings.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { stampToMs } from '#page/lib/format/relative-time.ts';
import { readStored, writeStored } from '#page/lib/storage/stored-text.ts';
import * as profileRoutes from '#shared/wire/routes/profiles.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { isCloneVoice } from '#page/speech/generation/clone-readiness.ts';
import { DamageNotice } from '#page/speech/library/damage-notice.tsx';
import { ListState } from '#page/speech/library/list-state.tsx';
import { chooseCloneVoice } from '#page/speech/voices/choose-clone-voice.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { UnsavedClips } from './unsaved-clips.tsx';
import { VoiceCard } from './voice-card.tsx';

/**
 * Compared with the voices found, not with all of them: 30 are still drawn in full, 31 become a
 * virtual list of 16 rows.
 */
const VIRTUALIZE_ABOVE = 30;
/**
 * The search field appears from the fifth voice on.
 */
const SEARCH_ABOVE = 4;
/**
 * Pixels for one row of the virtual list: the card's h-17 is 68 and the pb-2 below it 8, at the
 * usual root size of 16. It has to follow when either changes.
 */
const VOICE_ROW_HEIGHT = 76;
const SORT_KEY = 'ondrelle.voice-picker-sort';

type Sort = 'recent' | 'name';
const SORTS: readonly Sort[] = ['recent', 'name'];

/**
 * A missing or unknown stored value counts as 'recent'.
 */
const readSort = (): Sort => (readStored(SORT_KEY) === 'name' ? 'name' : 'recent');

/** The voices whose names contain the query, in the order asked for. */
export function findVoices(voices: readonly VoiceProfile[], search: string, sort: Sort, locale: string) {
  const matches = matcher(search);
  const found = voices.filter(({ name }) => matches(name));
  if (sort === 'name') {
    // Case and accents make no difference to the order, and digits compare as numbers: "Voice 2"
    // comes before "Voice 10".
    const { compare } = new Intl.Collator(locale, { sensitivity: 'base', numeric: true });
    return found.toSorted((one, other) => compare(one.name, other.name));
  }
  // A voice without a readable date counts as 0 and so comes after the dated ones, since the
  // newest are first. Equal ages keep the order of the incoming list, because the sort is stable.
  const age = ({ created_at }: VoiceProfile) => stampToMs(created_at) ?? 0;
  return found.toSorted((one, other) => age(other) - age(one));
}

interface VoiceSetupProps {
  onChosen: () => void;
  /** Leaves everything as it is. */
  onBack: () => void;
  /** Somebody pressed a button for it, which is gone now. */
  asked?: boolean;
  /** Why the last clip can't give a voice. */
  refusal?: string;
}

/** Where a voice is chosen, or made from a clip. */
export function VoiceSetup({ onChosen, onBack, asked = false, refusal }: VoiceSetupProps) {
  const { t } = useTranslation();
  const profiles = useProfiles();
  const { data } = profiles;
  // Keeps the same array until the data changes; a new one on each render would make SavedVoices
  // search and sort again each time.
  const voices = useMemo(() => data?.filter(isCloneVoice) ?? [], [data]);
  const heading = useRef<HTMLHeadingElement>(null);
  // The button that had the focus is gone, so the heading takes it; its tabIndex of -1 allows that
  // without adding a tab stop. The effect has no dependencies, so this happens on mounting and not
  // when `asked` changes later.
  const takeFocus = useEffectEvent(() => asked && heading.current?.focus());
  // `void` drops the result, which can be false: an effect may return only a cleanup function or
  // nothing.
  useEffect(() => void takeFocus(), []);
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-8 py-6">
      <header className="grid justify-items-start gap-2">
        <IconTool label={t('preferences.back')} size="icon" className="flush-start" onClick={onBack}>
          <ArrowLeft className="turns" />
        </IconTool>
        <div>
          <h2 ref={heading} tabIndex={-1} className="text-xl no-underline font-semibold">
            {t('cloneFlow.choose_voice')}
          </h2>
          <p className="text-muted-foreground">{t('cloneFlow.choose_hint')}</p>
        </div>
      </header>
      <DamageNotice list={profileRoutes.list} />
      {voices.length > 0 && <SavedVoices voices={voices} onChosen={onChosen} />}
      {!data && <ListState query={profiles} />}
      <section className="grid grid-cols-[minmax(0,1fr)] gap-3">
        <SectionLabel>
          <Plus aria-hidden />
          {t('cloneFlow.add_voice')}
        </SectionLabel>
        <UnsavedClips />
        <ReferenceSourcePicker refusal={refusal} />
      </section>
    </div>
  );
}

function SavedVoices({ voices, onChosen }: { voices: readonly VoiceProfile[]; onChosen: () => void }) {
  const { t, i18n } = useTranslation();
  const selected = useCloneSetting('selectedProfileId');
  const [search, setSearch] = useState('');
  const [sort, setSort] = useState(readSort);
  // State and not a ref: the box exists only after the first render, and setting it renders again,
  // so that VirtualList receives the element it scrolls in.
  const [area, setArea] = useState<HTMLElement | null>(null);
  // What was looked for is forgotten with the field that shows it.
  const searchable = voices.length > SEARCH_ABOVE;
  // Without the field an old search would hide voices with no way to clear it. The text itself
  // stays in the state: if a deletion leaves four voices they all show, and a fifth brings the
  // field back with its text.
  const query = searchable ? search : '';
  const found = useMemo(() => findVoices(voices, query, sort, i18n.language), [voices, query, sort, i18n.language]);
  // A new search or order would otherwise leave the box scrolled to somewhere in the middle of
  // other results.
  const backToTop = () => area?.scrollTo({ top: 0 });
  // Shared by both layouts below, so that a card behaves the same in the plain grid and in the
  // virtual list.
  const card = (voice: VoiceProfile) => (
    <VoiceCard
      key={voice.id}
      profile={voice}
      current={voice.id === selected}
      onChoose={() => {
        chooseCloneVoice(voice);
        onChosen();
      }}
    />
  );
  return (
    <section className="grid grid-cols-[minmax(0,1fr)] gap-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <SectionLabel className="flex-1">
          <Users aria-hidden />
          {t('clone.saved_profiles')}
          <span className="font-normal tabular-nums">{voices.length}</span>
        </SectionLabel>
        {searchable && (
          <div className="w-52">
            <SearchField
              label={t('common.search')}
              value={search}
              onValueChange={(text) => {
                setSearch(text);
                backToTop();
              }}
            />
          </div>
        )}
        {voices.length > 1 && (
          <ToggleGroup
            variant="outline"
            spacing={0}
            aria-label={t('cloneFlow.sort_label')}
            value={[sort]}
            onValueChange={([chosen]) => {
              // The group reports a list, which is empty when the pressed item is switched off.
              // Then nothing is found and the present order stays, so one order is always chosen.
              // The lookup also narrows the reported value to a Sort before it is stored.
              const next = SORTS.find((one) => one === chosen);
              if (!next) return;
              setSort(next);
              writeStored(SORT_KEY, next);
              backToTop();
            }}
          >
            <ToggleGroupItem value="recent">{t('cloneFlow.sort_recent')}</ToggleGroupItem>
            <ToggleGroupItem value="name">{t('cloneFlow.sort_name')}</ToggleGroupItem>
          </ToggleGroup>
        )}
      </div>
      {found.length === 0 && <output className="text-muted-foreground">{t('preferences.no_matches')}</output>}
      {/* Room for the focus rings, which the scrolling box would cut off. */}
      <div ref={setArea} className="-m-1 max-h-76 overflow-y-auto p-1">
        {found.length > VIRTUALIZE_ABOVE ? (
          <VirtualList
            items={pairs(found)}
            keyOf={([one, other]) => `${one.id}:${other?.id ?? ''}`}
            scrollBox={area}
            estimate={VOICE_ROW_HEIGHT}
            overscan={3}
          >
            {(pair) => <div className="grid grid-cols-2 gap-2 pb-2">{pair.map((voice) => voice && card(voice))}</div>}
          </VirtualList>
        ) : (
          <div className="grid grid-cols-[repeat(auto-fill,minmax(min(15rem,100%),1fr))] gap-2">{found.map(card)}</div>
        )}
      </div>
    </section>
  );
}

/**
 * One row of the virtual list. The second place is empty when the number of voices is odd.
 */
type Pair = [VoiceProfile, VoiceProfile?];

/**
 * Each even index starts a pair with its neighbour, and odd ones add nothing. Five voices a to e
 * give [a, b], [c, d] and [e, undefined], which is why the row checks a voice before drawing its
 * card and the key allows for a missing one.
 */
const pairs = (voices: readonly VoiceProfile[]): Pair[] =>
  voices.flatMap((voice, at) => (at % 2 === 0 ? [[voice, voices[at + 1]] satisfies Pair] : []));
