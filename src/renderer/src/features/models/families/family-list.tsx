/*
 * Lists the engines and models of one family, with a search field once there are enough of them.
 * FamilyList sorts the items and hands them to Rows with the trimmed query. Rows works out which
 * ones match and draws them in two lists, the folded ones inside a disclosure. A row of the main
 * list that doesn't match is hidden, not unmounted, so what the user unfolded in it outlasts the
 * search.
 */
import { use, useEffect, useMemo, useRef, useState, type ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { SearchField } from '#page/components/search-field.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { CatalogueError } from './catalogue-error.tsx';
import type { FamilyListItem } from './family-list-item.ts';
import { sortByRank } from './family-order.ts';
import { FamilyRow } from './family-row.tsx';
import { ModelStoreShownContext } from './model-store-shown.ts';

/** So many rows are seen at a glance. */
const ROWS_WITHOUT_SEARCH = 3;

/**
 * With 40 rows each is drawn whole; from 41 on each starts as a bare name until it comes near.
 * FamilyRow takes the flag as its initial state, so a later change of the count doesn't affect
 * rows already mounted.
 */
const ROWS_DRAWN_AT_ONCE = 40;

interface FamilyListProps {
  title: string;
  icon?: ReactNode;
  /** Nothing while they load. */
  items: readonly FamilyListItem[] | undefined;
  header?: ReactNode;
  /** Takes the place of the rows. */
  error?: ReactNode;
  footer?: ReactNode;
}

/** The button that selects a row goes with it; the keyboard then goes on from the row itself, wherever that stands now. */
function useFocusOnSelected(anchorId: string | undefined) {
  const before = useRef(anchorId);
  useEffect(() => {
    // Both ids must be known, so neither the first load nor the loss of the active row moves the
    // focus.
    const changed = before.current !== undefined && anchorId !== undefined && before.current !== anchorId;
    before.current = anchorId;
    // The browser falls back to the body when the focused button is removed. If anything else has
    // the focus, the user has moved on and it stays there.
    if (changed && document.activeElement === document.body)
      document.getElementById(anchorId)?.focus({ preventScroll: true });
  }, [anchorId]);
}

/** Every engine and model of a family: what is in use and ready first, what can't run here folded away. */
export function FamilyList({ title, icon, items, header, error, footer }: FamilyListProps) {
  const { t } = useTranslation();
  const storeShown = use(ModelStoreShownContext);
  const [search, setSearch] = useState('');
  const rows = useMemo(
    () => items && sortByRank(storeShown ? items.filter(({ installOnly }) => !installOnly) : items),
    [items, storeShown],
  );
  useFocusOnSelected(rows?.find(({ rank }) => rank.active)?.anchorId);
  // Counts all rows and not the matches, or the field would vanish while a search narrows the
  // list. If the rows themselves drop to three, Rows gets an empty query, whatever was typed.
  const searchable = rows !== undefined && rows.length > ROWS_WITHOUT_SEARCH;
  return (
    <SettingsSection
      title={title}
      icon={icon}
      count={rows?.length}
      end={
        searchable && (
          <SearchField
            label={t('preferences.search')}
            value={search}
            onValueChange={setSearch}
            onKeyDown={(event) => {
              if (event.key === 'Escape') setSearch('');
            }}
          />
        )
      }
    >
      <CatalogueError />
      {header}
      {error ||
        (rows ? (
          <Rows rows={rows} query={searchable ? search.trim() : ''} />
        ) : (
          <SettingsRowsSkeleton label={t('preferences.loading')} rows={3} rowHeight="77px" />
        ))}
      {footer}
    </SettingsSection>
  );
}

function Rows({ rows, query }: { rows: readonly FamilyListItem[]; query: string }) {
  const { t } = useTranslation();
  const isFound = matcher(query);
  const found = rows.map((item) => {
    // A match among the models inside counts for the row too and forces it open. The empty query
    // is ruled out so that no row is forced open before a search.
    const within = query !== '' && isFound(...(item.childSearch ?? []));
    return { item, within, matches: within || isFound(...item.search) };
  });
  const list = (folded: boolean) => (
    // The hairline above the first row in sight is cut off, whichever row that is.
    <div className="flow-root overflow-clip">
      <ul className="-mt-px">
        {found.map(
          ({ item, within, matches }) =>
            Boolean(item.folded) === folded && (
              <FamilyRow
                key={item.key}
                item={item}
                forceOpen={within}
                hidden={!matches}
                whenNear={rows.length > ROWS_DRAWN_AT_ONCE}
              />
            ),
        )}
      </ul>
    </div>
  );
  const matching = found.filter(({ matches }) => matches);
  // Only folded rows that match are counted: with five folded and two matching the label ends in
  // (2), and with none the disclosure isn't drawn.
  const away = matching.filter(({ item }) => item.folded).length;
  return (
    <>
      {list(false)}
      {away > 0 && (
        <div className="py-2 ps-3.5">
          <Disclosure label={`${t('modelSettings.unavailable')} (${away})`} className="-ms-3.5">
            {list(true)}
          </Disclosure>
        </div>
      )}
      {matching.length === 0 && (
        <output className="block px-4 py-3 text-muted-foreground">
          {t(query ? 'preferences.no_matches' : 'modelSettings.empty')}
        </output>
      )}
    </>
  );
}
