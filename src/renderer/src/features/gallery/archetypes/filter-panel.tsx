/*
 * Draws the sidebar that narrows the ready-made voices by search text, category, favorites and
 * facets. The filters belong to the parent: a press builds a whole new filter object from the
 * current one and hands it to onChange, and the panel shows the change once the parent passes it
 * back. The search field is the exception, since it keeps its own text and reports it after a
 * pause. A reset therefore has to replace the field as well as the filters.
 */
import { LibraryBig, Star, Wind } from 'lucide-react';
import { useEffect, useEffectEvent, useState, type ReactNode } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { listRow } from '#page/components/ui/list-row.ts';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { SecondarySidebar } from '#page/components/workspace/secondary-sidebar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { useDebounced } from '#page/lib/hooks/use-debounced.ts';
import { languageEntry } from '#page/lib/languages/name-languages.ts';
import { detailLabel } from '#page/speech/voices/detail-label.ts';
import { useArchetypeCategories, type CatalogueFilters } from './catalogue.ts';
import { FACETS, toggleFacet } from './facets.ts';

const SETTLED_MS = 200;
/** Their room is kept until they are known. */
const USUAL_CATEGORIES = 8;

/**
 * Empty strings and an empty object stand for no restriction. It is both a starting value and what
 * a reset restores.
 */
export const ALL_VOICES: CatalogueFilters = { query: '', category: '', facets: {}, favoritesOnly: false };

interface FilterPanelProps {
  filters: CatalogueFilters;
  onChange: (filters: CatalogueFilters) => void;
}

/** Narrows the ready-made voices. */
export function FilterPanel({ filters, onChange }: FilterPanelProps) {
  const { t, i18n } = useTranslation();
  const { data: categories = [], isLoading } = useArchetypeCategories();
  // Serves as the key of the search field: a new number makes React discard the field with its
  // typed text and mount a fresh one.
  const [resets, setResets] = useState(0);
  const { category, facets, favoritesOnly } = filters;
  // Keeps the fields that the patch does not name, so picking a category leaves query and facets
  // as they are.
  const change = (patch: Partial<CatalogueFilters>) => onChange({ ...filters, ...patch });
  return (
    <SecondarySidebar title={t('nav.gallery')} icon={<LibraryBig />} variant="navigation">
      <Search key={resets} query={filters.query} onSettled={(query) => change({ query })} />
      {[{ id: '', name: t('gallery.all') }, ...categories].map(({ id, name }) => (
        <Row key={id} pressed={category === id} onPress={() => change({ category: id })}>
          {name}
        </Row>
      ))}
      {isLoading &&
        Array.from({ length: USUAL_CATEGORIES }, (_, row) => <div key={row} aria-hidden className="h-9 shrink-0" />)}
      <Row className="mt-2" pressed={favoritesOnly} onPress={() => change({ favoritesOnly: !favoritesOnly })}>
        <Star aria-hidden />
        {t('gallery.favorites')}
      </Row>
      <SectionLabel className="px-2 pt-4 pb-2">{t('gallery.filters')}</SectionLabel>
      {FACETS.map(({ key, label, values }) => {
        // Pressing the chosen value again gives the handler below an empty array, so its default
        // puts the chosen value back in. With 'French' chosen, [] becomes 'French', toggleFacet
        // finds it equal and stores undefined. With nothing chosen, an empty array changes
        // nothing.
        const chosen = facets[key];
        const nameOf = (value: string) =>
          key === 'lang' ? languageEntry(value, i18n.language) : detailLabel(t, value);
        return (
          <DisclosureSection
            key={key}
            className="mx-2"
            title={
              <span className="font-normal">
                {t(label)}
                {chosen && (
                  <>
                    {': '}
                    <span className="font-medium">{nameOf(chosen)}</span>
                  </>
                )}
              </span>
            }
          >
            <ToggleGroup
              size="sm"
              spacing={0.5}
              aria-label={t(label)}
              className="-mx-2 w-auto flex-wrap"
              value={chosen ? [chosen] : []}
              onValueChange={([next = chosen]) => next && change({ facets: toggleFacet(facets, key, next) })}
            >
              {values.map((value) => (
                <ToggleGroupItem key={value} value={value} className="font-normal aria-pressed:font-medium">
                  {nameOf(value)}
                </ToggleGroupItem>
              ))}
            </ToggleGroup>
          </DisclosureSection>
        );
      })}
      <div className="mx-2 border-t pt-1" />
      <Row pressed={facets.whisper === true} onPress={() => change({ facets: toggleFacet(facets, 'whisper', true) })}>
        <Wind aria-hidden />
        {t('clone.opt_whisper')}
      </Row>
      <Button
        variant="ghost"
        className="justify-start px-2 font-normal text-muted-foreground hover:text-foreground"
        onClick={() => {
          // Both updates land in one render, so the remounted field starts from the empty query
          // and not from the old one.
          setResets(resets + 1);
          onChange(ALL_VOICES);
        }}
      >
        {t('gallery.reset')}
      </Button>
    </SecondarySidebar>
  );
}

/** Searches once the typing rests: a letter draws nothing but the field. */
function Search({ query: before, onSettled }: { query: string; onSettled: (query: string) => void }) {
  const { t } = useTranslation();
  // The query is read on mount alone; a later change of the prop does not reach the field.
  const [text, setText] = useState(before);
  // Trimmed before the wait, so 'anna' and 'anna ' are the same query and a trailing space reports
  // nothing new.
  const query = useDebounced(text.trim(), SETTLED_MS);
  // Calls the latest onSettled without being a dependency of the effect. The parent passes a new
  // function on each render, closed over the current filters, so a late query is merged into those
  // and not into older ones.
  const settle = useEffectEvent(() => onSettled(query));
  useEffect(() => settle(), [query]);
  return <SearchField label={t('common.search')} value={text} className="mb-2" onValueChange={setText} />;
}

interface RowProps {
  pressed: boolean;
  onPress: () => void;
  className?: string;
  children: ReactNode;
}

const Row = ({ pressed, onPress, className, children }: RowProps) => (
  <button type="button" aria-pressed={pressed} className={cn(listRow, className)} onClick={onPress}>
    {children}
  </button>
);
