/*
 * Wraps the searchable select so that the open list and the closed button draw a voice alike,
 * through `face`. The caller's other props are spread last and pass through unchanged, while its
 * button class is merged with the height and text size set here.
 */
import { cn } from '#page/lib/cn.ts';
import { SearchableSelect, type SearchableSelectProps } from '../ui/searchable-select.tsx';
import { ProfileAvatar } from './profile-avatar.tsx';

export interface VoiceOption {
  value: string;
  label: string;
  imageUrl?: string | null | undefined;
  /** What kind of voice it is, in a few words. */
  detail?: string | undefined;
  group?: string;
  groupLabel?: string;
}

/** A drop-down for one of many voices, each with its portrait. */
export function VoiceSelect<Option extends VoiceOption>({
  buttonClassName,
  ...props
}: Omit<SearchableSelectProps<Option>, 'renderOption' | 'renderValue' | 'size'>) {
  return (
    <SearchableSelect
      renderOption={face}
      renderValue={face}
      renderGroupHeaders
      buttonClassName={cn('h-9 text-sm', buttonClassName)}
      {...props}
    />
  );
}

/**
 * Defined below its user, which works because it is read only when the component renders, after
 * the module has loaded.
 */
const face = ({ label, imageUrl, detail }: VoiceOption) => (
  <span className="flex min-w-0 items-center gap-2">
    <ProfileAvatar name={label} imageUrl={imageUrl} />
    <span dir="auto" className="truncate">
      {label}
    </span>
    {detail && <span className="truncate text-xs text-muted-foreground">{detail}</span>}
  </span>
);
