import { useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { matcher } from '#page/lib/format/matcher.ts';
import { showInBox } from '#page/lib/layout/scroll-box.ts';
import { SearchField } from '../search-field.tsx';
import { ChoiceList, type Choice } from '../ui/choice-list.tsx';
import { ProfileAvatar } from './profile-avatar.tsx';

export interface ListedVoice extends Choice {
  imageUrl?: string | null | undefined;
}

interface VoiceListProps<Voice extends ListedVoice> {
  label: string;
  voices: readonly Voice[];
  value: string | null | undefined;
  onSelect: (id: Voice['id']) => void;
  /** Shows only voices with these letters in their names. */
  query?: string;
  disabled?: boolean;
  /** Of the list, for its height and its columns. */
  className?: string;
}

/** With more voices there is a field to search them. */
export const SEARCH_ABOVE = 4;

/** Voices by portrait and name, one of which speaks. It scrolls once there are more than five. */
export function VoiceList<Voice extends ListedVoice>({
  voices,
  query = '',
  className,
  ...props
}: VoiceListProps<Voice>) {
  const { t } = useTranslation();
  const found = useMemo(() => {
    const matches = matcher(query);
    return voices.filter(({ name }) => matches(name));
  }, [voices, query]);
  const list = useRef<HTMLDivElement>(null);
  const { value } = props;
  const hasVoices = voices.length > 0;
  useEffect(() => {
    const chosen = list.current?.querySelector<HTMLElement>('[aria-selected=true]');
    if (chosen) showInBox(chosen);
  }, [value, hasVoices]);
  if (found.length === 0) return <output className="px-2 py-2 text-muted-foreground">{t('common.no_matches')}</output>;
  return (
    <ChoiceList
      ref={list}
      options={found}
      className={cn('max-h-47 overflow-y-auto [@media(max-height:45rem)]:max-h-28', className)}
      optionClassName="aria-selected:here"
      {...props}
    >
      {({ name, imageUrl }) => (
        <>
          <ProfileAvatar name={name} imageUrl={imageUrl} />
          <span dir="auto" className="min-w-0 flex-1 truncate text-page-start">
            {name}
          </span>
        </>
      )}
    </ChoiceList>
  );
}

/** The same below a field that searches it, unless there are only a few. */
export function SearchableVoiceList<Voice extends ListedVoice>(props: Omit<VoiceListProps<Voice>, 'query'>) {
  const { t } = useTranslation();
  const [query, setQuery] = useState('');
  const searchable = props.voices.length > SEARCH_ABOVE;
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-2">
      {searchable && (
        <SearchField label={t('common.search')} value={query} onValueChange={setQuery} disabled={props.disabled} />
      )}
      <VoiceList query={searchable ? query : ''} {...props} />
    </div>
  );
}
