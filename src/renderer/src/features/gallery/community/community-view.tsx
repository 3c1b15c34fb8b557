/*
 * Shows the voices that others share, with pickers for pack and language, a search field and
 * buttons that open the pages for submitting. Pack and language are part of the backend query,
 * while the search text filters the pages loaded so far. The result goes through GalleryList,
 * which draws a Tile for an item. A tile plays a preview, hands the voice to the shared
 * GalleryVoice, or carries its tags over to the design page. While a voice is being added, the
 * tiles lock their actions.
 */
import { Send, WandSparkles } from 'lucide-react';
import { useMemo, useState } from 'react';
import { SearchField } from '#page/components/search-field.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiAddress } from '#page/lib/api/client.ts';
import * as communityRoutes from '#shared/wire/routes/community.ts';
import { patchCloneSettings } from '#page/lib/clone-settings.ts';
import { runRendererTask } from '#page/lib/diagnostics/error-recovery.ts';
import { languageEntry } from '#page/lib/languages/name-languages.ts';
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { replaceRecipe } from '#page/lib/voices/design-draft.ts';
import { readDesignDraft, replaceDesign } from '#page/lib/voices/design-draft-store.ts';
import { openWebLink } from '#page/lib/web-link.ts';
import { describedVoice } from '#page/speech/voices/detail-label.ts';
import { instructToVdStates } from '#shared/utils/voice-attributes.ts';
import type { CommunityItem } from '#shared/wire/gallery.ts';
import { GalleryList } from '../gallery-list.tsx';
import type { GalleryVoice } from '../use-gallery-voice.ts';
import { VoiceDestinations } from '../voice-destinations.tsx';
import { StarButton, UseVoiceButton, VoiceTile } from '../voice-tile.tsx';
import {
  ANY,
  communityKey,
  isNew,
  searchCommunity,
  uniqueCommunityItems,
  useCommunity,
  useSubmitPages,
  communityAsProfile,
  wordsOf,
} from './community.ts';
import { CreditLine } from './credit-line.tsx';

/** Voices that other people share. */
export function CommunityView({ voice }: { voice: GalleryVoice }) {
  const { t, i18n } = useTranslation();
  // Kept as a value and not just a ref, because the list below takes the scrolling element as a
  // prop.
  const [box, setBox] = useScrollBox();
  // Pressing the chosen pack again yields an empty array from the toggle group, and the default in
  // its handler turns that into ANY. One toggle is thus always pressed, and letting go of a pack
  // means all packs.
  const [pack, setPack] = useState(ANY);
  const [language, setLanguage] = useState(ANY);
  const [search, setSearch] = useState('');
  const { data: submitPages = [] } = useSubmitPages();
  const { data, isPending, error, refetch, hasNextPage, isFetchingNextPage, fetchNextPage } = useCommunity(
    pack,
    language,
  );
  // Flattens the pages, drops duplicates across them, then searches. Duplicates have to be judged
  // over all loaded pages together, since a voice may recur on a later one. A search does not ask
  // the backend, so a match on a page not yet loaded appears after that page is fetched.
  const voices = useMemo(
    () => searchCommunity(uniqueCommunityItems(data?.pages.flatMap(({ items }) => items) ?? []), search),
    [data, search],
  );
  // The choices come from the first page, so loading more pages does not alter them. Without data
  // both lists are empty and the pickers stay hidden: packs show from one entry, languages from
  // two, as a single language leaves nothing to choose.
  const { packs = [], languages = [] } = data?.pages[0] ?? {};

  return (
    <div ref={setBox} className="relative page-scroll flex-1 px-3 pb-6">
      <div className="flex flex-wrap items-center gap-2 px-4 pt-4 pb-3">
        <p className="me-auto text-muted-foreground">{t('gallery.community_explainer')}</p>
        <div className="flex gap-2">
          {submitPages.map(({ type, url }) => (
            <Button
              key={type}
              variant="outline"
              size="sm"
              onClick={() => runRendererTask('Open community page', () => openWebLink(url))}
            >
              <Send aria-hidden />
              {t(`gallery.submit_${type}`)}
            </Button>
          ))}
        </div>
      </div>
      <div className="flex flex-wrap items-center gap-2 px-4 pb-4">
        <div className="w-64 max-w-full">
          <SearchField label={t('common.search')} value={search} onValueChange={setSearch} />
        </div>
        {packs.length > 0 && (
          <ToggleGroup
            aria-label={t('gallery.community_packs')}
            className="flex-wrap"
            value={[pack]}
            onValueChange={([next = ANY]) => setPack(next)}
          >
            <ToggleGroupItem value={ANY}>{t('gallery.community_all_packs')}</ToggleGroupItem>
            {packs.map(({ id, name, description, count }) => (
              <ToggleGroupItem key={id} value={id} title={description}>
                {name}
                <span className="font-normal text-muted-foreground tabular-nums">{count}</span>
              </ToggleGroupItem>
            ))}
          </ToggleGroup>
        )}
        {languages.length > 1 && (
          <Select
            items={[
              { value: ANY, label: t('gallery.community_all_languages') },
              ...languages.map((name) => ({ value: name, label: languageEntry(name, i18n.language) })),
            ]}
            value={language}
            onValueChange={(next) => setLanguage(next ?? ANY)}
          >
            <SelectTrigger aria-label={t('gallery.community_language')}>
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              <SelectItem value={ANY}>{t('gallery.community_all_languages')}</SelectItem>
              {languages.map((name) => (
                <SelectItem key={name} value={name}>
                  {languageEntry(name, i18n.language)}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
        )}
      </div>
      <GalleryList
        voices={voices}
        sourceOf={communityKey}
        scrollBox={box}
        loading={isPending}
        empty={search.trim() ? t('gallery.no_matches') : t('gallery.community_empty')}
        voice={voice}
        listError={error}
        onRetry={() => void refetch()}
        more={hasNextPage ? { busy: isFetchingNextPage, load: () => void fetchNextPage() } : undefined}
      >
        {(item) => <Tile item={item} voice={voice} />}
      </GalleryList>
    </div>
  );
}

function Tile({ item, voice }: { item: CommunityItem; voice: GalleryVoice }) {
  const { t } = useTranslation();
  const { navigate } = usePages();
  // One key ties the tile together: it names the sample's source, the star's entry and the voice
  // being added. It has to equal the list's sourceOf, which uses the same function.
  const key = communityKey(item);
  const { id, name, type, instruct, language } = item;
  // Null while nothing is being added, otherwise the key of the voice in progress. Any value
  // disables the actions of this tile, but the use button is told it is the one adding only where
  // the key is its own.
  const { adding } = voice;
  // Presets get a second preview address, with local set, for when the first one fails. They are
  // also the ones that can be opened in the design page, provided they carry an instruct text.
  const design = type === 'preset';
  // Without a target this is the plain use button; VoiceDestinations calls it with the mode that
  // was chosen. The profile is requested inside the callback, with the signal that voice.use
  // supplies.
  const speak = (target?: ProjectMode) =>
    void voice.use(key, (signal) => communityAsProfile(item, signal), { target, known: instruct });
  // The draft is written and the selected profile cleared before navigating, so the design page
  // opens on this recipe and not on a voice selected earlier.
  const openInDesign = (tags: string) => {
    // Builds on the current draft and sets its attributes to those read from the tags. An empty or
    // missing language becomes 'Auto'.
    replaceDesign(replaceRecipe(readDesignDraft(), { attrs: instructToVdStates(tags) }), language || 'Auto', true);
    patchCloneSettings({ selectedProfileId: null });
    void navigate('/design');
  };
  return (
    <VoiceTile
      name={name}
      mark={isNew(item) && <Badge variant="secondary">{t('gallery.community_new')}</Badge>}
      words={instruct ? describedVoice(t, instruct) : wordsOf(item)}
      credit={<CreditLine item={item} />}
      sample={{
        src: apiAddress(communityRoutes.preview, { path: { id } }),
        source: key,
        fallbackSrc: design ? apiAddress(communityRoutes.preview, { path: { id }, query: { local: true } }) : undefined,
      }}
      star={<StarButton label={`${t('gallery.favorites')}: ${name}`} entry={key} />}
      tools={
        <>
          {design && instruct && (
            <IconTool
              label={t('gallery.open_designer')}
              disabled={adding !== null}
              onClick={() => openInDesign(instruct)}
            >
              <WandSparkles />
            </IconTool>
          )}
          <UseVoiceButton name={name} adding={adding === key} disabled={adding !== null} onUse={() => speak()} />
          <VoiceDestinations disabled={adding !== null} onChoose={speak} />
        </>
      }
    />
  );
}
