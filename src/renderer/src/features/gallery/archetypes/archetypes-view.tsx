/*
 * Shows the ready-made voices that fit the filters as a scrolling list of tiles. useCatalogue
 * supplies the voices and the means to load more, and GalleryList calls back for a tile per voice.
 * The tiles share one `voice` object, through which a voice is added, so an addition begun on one
 * tile also disables the buttons on the others.
 */
import { useScrollBox } from '#page/lib/layout/use-scroll-box.ts';
import { describedVoice } from '#page/speech/voices/detail-label.ts';
import { ProfileAvatar } from '#page/components/voices/profile-avatar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiAddress } from '#page/lib/api/client.ts';
import * as archetypeRoutes from '#shared/wire/routes/archetypes.ts';
import type { ProjectMode } from '#page/lib/longform/draft.ts';
import { archetypeAsProfile } from '#page/lib/voices/archetypes.ts';
import type { ArchetypeVoice } from '#shared/wire/gallery.ts';
import { GalleryList } from '../gallery-list.tsx';
import type { GalleryVoice } from '../use-gallery-voice.ts';
import { VoiceDestinations } from '../voice-destinations.tsx';
import { StarButton, UseVoiceButton, VoiceTile } from '../voice-tile.tsx';
import { useArchetypeCategories, useCatalogue, type CatalogueFilters } from './catalogue.ts';

/**
 * The list and the tile's sample must name a voice's sound alike, so both take the name from here:
 * the id 'abc' gives 'gallery-abc'.
 */
const sourceOf = ({ id }: ArchetypeVoice) => `gallery-${id}`;

/** The ready-made voices that fit the filters. */
export function ArchetypesView({ filters, voice }: { filters: CatalogueFilters; voice: GalleryVoice }) {
  const { t } = useTranslation();
  const [box, setBox] = useScrollBox();
  // Read here for its error and refetch alone. A failure of the categories shows in the list if
  // the catalogue itself has none.
  const categories = useArchetypeCategories();
  const { voices, loading, error, refetch, more } = useCatalogue(filters);
  return (
    <div ref={setBox} className="relative page-scroll flex-1 px-3 pb-6">
      <p className="px-4 pt-5 pb-3 text-muted-foreground">{t('gallery.subtitle')}</p>
      <GalleryList
        voices={voices}
        sourceOf={sourceOf}
        scrollBox={box}
        loading={loading}
        empty={t('gallery.no_matches')}
        voice={voice}
        listError={error ?? categories.error}
        onRetry={() => {
          // Both are asked again, since the one error that shows may stem from either.
          void categories.refetch();
          void refetch();
        }}
        more={more}
      >
        {(archetype) => <Tile archetype={archetype} voice={voice} />}
      </GalleryList>
    </div>
  );
}

function Tile({ archetype, voice }: { archetype: ArchetypeVoice; voice: GalleryVoice }) {
  const { t } = useTranslation();
  const { id, name, instruct } = archetype;
  // The id of the voice that is being added, or null. While it is set, the buttons of each tile
  // are disabled, and the tile with that id is the one marked as adding.
  const { adding } = voice;
  // The menu of destinations passes the chosen mode; the use button calls this through an arrow
  // function without arguments, so nothing from its callback can be taken for a target. The
  // profile is made inside the callback, with the signal that `voice.use` gives it.
  const speak = (target?: ProjectMode) =>
    void voice.use(id, (signal) => archetypeAsProfile(id, undefined, signal), { target });
  // The sample has two addresses for the same voice; the fallback differs by the query `local:
  // true`.
  return (
    <VoiceTile
      name={name}
      portrait={<ProfileAvatar name={name} className="size-18 text-base text-muted-foreground" />}
      words={describedVoice(t, instruct)}
      sample={{
        src: apiAddress(archetypeRoutes.preview, { path: { id } }),
        source: sourceOf(archetype),
        fallbackSrc: apiAddress(archetypeRoutes.preview, { path: { id }, query: { local: true } }),
      }}
      star={<StarButton label={`${t('gallery.favorite')}: ${name}`} entry={id} />}
      tools={
        <>
          <UseVoiceButton name={name} adding={adding === id} disabled={adding !== null} onUse={() => speak()} />
          <VoiceDestinations disabled={adding !== null} onChoose={speak} />
        </>
      }
    />
  );
}
