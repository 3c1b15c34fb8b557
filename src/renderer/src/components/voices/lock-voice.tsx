/*
 * Sends one take to lockProfile and shows how that went in the button and a line below it. Success
 * alone doesn't count as done: the voice passed in must also say that it is locked, so the button
 * depends on the profiles being fetched again. While the request runs or the lock is done, the
 * button is disabled; after a failure it can be pressed again.
 */
import { useMutation } from '@tanstack/react-query';
import { Lock } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { lockProfile } from '#page/lib/voices/profile-requests.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

interface LockVoiceProps {
  voice: VoiceProfile;
  take: { id: string; seed?: number | null | undefined };
  disabled?: boolean;
}

/** Fixes a saved voice to how it sounds in one take. A locked voice can be locked anew with another. */
export function LockVoice({ voice, take, disabled = false }: LockVoiceProps) {
  const { t } = useTranslation();
  const lock = useMutation({
    mutationFn: () => lockProfile(voice.id, take),
    // Returning the promise keeps the mutation pending until the active profile queries have been
    // fetched again, so isSuccess doesn't come ahead of the new record.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: queryKeys.profiles }),
  });
  // Unlocked elsewhere, it can be locked again.
  const done = lock.isSuccess && Boolean(voice.is_locked);
  return (
    <div className="grid justify-items-start gap-1.5">
      <Button
        variant="outline"
        size="sm"
        disabled={disabled || lock.isPending || done}
        aria-busy={lock.isPending}
        onClick={() => lock.mutate()}
      >
        {lock.isPending ? <Spinner /> : <Lock aria-hidden />}
        {done ? t('voice_profile.locked') : t('sidebar.lock_identity')}
      </Button>
      {done && <output className="text-xs text-muted-foreground">{t('profiles.locked')}</output>}
      {lock.isError && (
        <p role="alert" className="text-xs text-destructive-foreground">
          {t('profiles.lock_failed')}
        </p>
      )}
    </div>
  );
}
