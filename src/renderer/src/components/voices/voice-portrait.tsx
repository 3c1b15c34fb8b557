import type { ComponentProps } from 'react';
import { cn } from '#page/lib/cn.ts';
import { ProfileAvatar } from './profile-avatar.tsx';

/**
 * A portrait large enough to have the initials on a band along its lower edge, over the picture. On a small one they
 * would hide the face.
 */
export function VoicePortrait({ className, ...props }: ComponentProps<typeof ProfileAvatar>) {
  return (
    <ProfileAvatar
      className={cn(
        'isolate size-24 text-xl',
        '[&>img]:-z-10 has-[>img]:items-end has-[>img]:pb-[0.45em] has-[>img]:text-sm has-[>img]:text-white',
        'has-[>img]:after:absolute has-[>img]:after:inset-x-0 has-[>img]:after:bottom-0 has-[>img]:after:-z-10 has-[>img]:after:h-[27%] has-[>img]:after:bg-black/60',
        className,
      )}
      {...props}
    />
  );
}
