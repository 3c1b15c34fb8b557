import { useState } from 'react';
import { profileFileUrl } from '#page/lib/api/sound-addresses.ts';
import { cn } from '#page/lib/cn.ts';
import { firstLetter } from '#page/lib/format/initials.ts';

/** Of the first and the last word: people are told apart by their last names. Pictures and remarks in brackets are no words. */
function initials(name: string): string {
  const words = name.match(/(?<!\S)[\p{L}\p{N}]\S*/gu) ?? name.trim().split(/\s+/);
  const letters = [words[0], words.length > 1 ? words.at(-1) : ''].map((word) => firstLetter(word));
  return letters.join('').toLocaleUpperCase() || '♪';
}

interface ProfileAvatarProps {
  name: string;
  imageUrl?: string | null | undefined;
  className?: string;
}

/** The round portrait of a voice; its initials until there is a picture. */
export function ProfileAvatar({ name, imageUrl, className }: ProfileAvatarProps) {
  const [broken, setBroken] = useState<string>();
  const address = imageUrl && profileFileUrl(imageUrl);
  return (
    <span
      aria-hidden
      data-slot="profile-avatar"
      className={cn(
        'relative inline-grid size-6 shrink-0 place-items-center overflow-hidden rounded-full bg-foreground/11 text-[0.625rem] leading-none font-semibold tracking-[0.02em]',
        className,
      )}
    >
      {initials(name)}
      {address && address !== broken && (
        <img
          src={address}
          alt=""
          className="absolute inset-0 size-full object-cover"
          onError={() => setBroken(address)}
        />
      )}
    </span>
  );
}
