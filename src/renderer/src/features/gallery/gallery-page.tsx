/*
 * Puts together the gallery: a switch between three views, the filter panel beside the first of
 * them, and a bar naming the character whose voice is being chosen. The page owns the filters and
 * a single GalleryVoice, which it passes to the views, so adding a voice and its error are shared
 * between them. While a voice is being added, the switch is locked.
 */
import { useState } from 'react';
import { Button } from '#page/components/ui/button.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { WorkspaceHeader } from '#page/components/workspace/workspace-header.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { namedCast } from '#page/lib/longform/cast.ts';
import type { CastMember } from '#page/lib/longform/draft.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { ArchetypesView } from './archetypes/archetypes-view.tsx';
import { ALL_VOICES, FilterPanel } from './archetypes/filter-panel.tsx';
import { CommunityView } from './community/community-view.tsx';
import { ImportsView } from './imports/imports-view.tsx';
import { useGalleryVoice } from './use-gallery-voice.ts';

const VIEWS = ['archetypes', 'community', 'imports'] as const;
type View = (typeof VIEWS)[number];

/** Voices to listen through and to start from: ready-made, shared by others, and cut from what a person brings along. */
export function GalleryPage() {
  const { t } = useTranslation();
  const [view, setView] = useState<View>('archetypes');
  // Held here and not in the panel, which is unmounted in the other views. Coming back to the
  // ready-made voices thus finds the same filters and query.
  const [filters, setFilters] = useState(ALL_VOICES);
  const voice = useGalleryVoice();
  // Drawn twice, in the header and below it, with class names that show one or the other at the
  // 30rem container width. Both copies read the same state, so they agree.
  const views = (className: string) => (
    <ToggleGroup
      aria-label={t('nav.gallery')}
      className={className}
      disabled={voice.adding !== null}
      value={[view]}
      onValueChange={([next]) => {
        // Pressing the current view again yields an empty array; ignoring it keeps one view
        // chosen.
        if (!next) return;
        // An error from using a voice belongs to the view being left, and would otherwise show
        // above the next list.
        voice.dismiss();
        setView(next as View);
      }}
    >
      {VIEWS.map((one) => (
        <ToggleGroupItem key={one} value={one}>
          {t(`gallery.zone_${one}`)}
        </ToggleGroupItem>
      ))}
    </ToggleGroup>
  );
  return (
    <div className="flex page-part flex-1 @max-[40rem]/workspace:flex-col">
      {view === 'archetypes' && <FilterPanel filters={filters} onChange={setFilters} />}
      <div className="flex page-part min-w-0 flex-1 flex-col">
        <WorkspaceHeader>
          <h1 className="@max-[40rem]/workspace:@min-[30rem]/workspace:sr-only">{t('nav.gallery')}</h1>
          {views('ms-2 @max-[30rem]/workspace:hidden')}
        </WorkspaceHeader>
        {views('mx-4 mt-3 hidden flex-wrap @max-[30rem]/workspace:flex')}
        {voice.character && <ForCharacter character={voice.character} locked={voice.adding !== null} />}
        {view === 'archetypes' && <ArchetypesView filters={filters} voice={voice} />}
        {view === 'community' && <CommunityView voice={voice} />}
        {view === 'imports' && <ImportsView voice={voice} />}
      </div>
    </div>
  );
}

/** Whose voice is looked for, since the one that is used takes the place of theirs. */
function ForCharacter({ character, locked }: { character: CastMember; locked: boolean }) {
  const { t } = useTranslation();
  // namedCast takes and returns a list, so the one character is wrapped and the first result
  // unpacked. The translated text is passed along as the name for a speaker without one.
  const [{ name } = character] = namedCast([character], t('stories.speakerNone'));
  return (
    <div className="flex min-h-11 items-center gap-2 border-b px-(--margin)">
      <p className="truncate font-medium">{t('dub.casting_assign_to', { speaker: name })}</p>
      <Button
        variant="ghost"
        size="sm"
        className="text-muted-foreground"
        disabled={locked}
        render={<PageLink to="/gallery" />}
      >
        {t('common.cancel')}
      </Button>
    </div>
  );
}
