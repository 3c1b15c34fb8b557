import { UserRound } from 'lucide-react';
import { cn } from '#page/lib/cn.ts';
import { initials } from '#page/lib/format/initials.ts';

interface AvatarProps {
  name: string;
  /** A `data:` address: the host fetches the photo. */
  url: string | null | undefined;
  large?: boolean;
}

/** A person's photo, their initials, or the figure of one. The name stands beside it or names the control around it. */
export function Avatar({ name, url, large = false }: AvatarProps) {
  const size = large ? 'size-10' : 'size-6';
  if (url) return <img src={url} alt="" draggable={false} className={cn('rounded-full object-cover', size)} />;
  return (
    <span
      aria-hidden
      className={cn(
        'grid shrink-0 place-items-center rounded-full bg-[color-mix(in_oklab,var(--primary)_14%,var(--card))] leading-none font-medium text-primary-ink select-none',
        size,
        large ? 'text-sm' : 'text-[0.6875rem]',
      )}
    >
      {initials(name) || <UserRound className={large ? 'size-5' : 'size-4'} />}
    </span>
  );
}
