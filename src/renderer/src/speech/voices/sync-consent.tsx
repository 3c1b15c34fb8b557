/*
 * Records on what ground the user may use a voice, or takes that back. The profile decides which
 * of two views is drawn: the statement with a button to clear it, or two buttons that each name a
 * ground. Both go through one mutation, and its success refreshes the profiles, from which the new
 * state comes back as a prop; nothing is switched ahead of the backend's answer.
 */
import { useMutation } from '@tanstack/react-query';
import { Button } from '#page/components/ui/button.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { attestProfile, clearAttestation } from '#page/lib/voices/profile-requests.ts';
import type { ConsentBasis, VoiceProfile } from '#shared/wire/voices.ts';
import { Statement } from './statement.tsx';

/** Whether the user may use the voice: cloud sync shares it only then. */
export function SyncConsent({ profile }: { profile: VoiceProfile }) {
  const { t } = useTranslation();
  const { id, consent_basis, consent_attested_at } = profile;
  const attest = useMutation({
    // A basis attests, null clears. As both share one mutation, they also share the busy state and
    // the error line, and a new press removes the former error.
    mutationFn: (basis: ConsentBasis | null) => (basis ? attestProfile(id, basis) : clearAttestation(id)),
    // The promise is returned on purpose: the mutation stays pending until the refetch is over, so
    // the buttons don't come back to life beside the old state.
    onSuccess: () => queryClient.invalidateQueries({ queryKey: queryKeys.profiles }),
  });
  const busy = attest.isPending;
  // Both fields are needed: 'own_voice' without an attestation time gives null, and so the two
  // buttons are shown again.
  const basis = consent_attested_at ? consent_basis : null;
  return (
    <div className="grid gap-2">
      {basis ? (
        <Statement
          title={t(basis === 'own_voice' ? 'voice_profile.attested_own_voice' : 'voice_profile.attested_permission')}
          action={{ disabled: busy, onClick: () => attest.mutate(null), children: t('voice_profile.attest_clear') }}
        >
          {t('voice_profile.attest_explain')}
        </Statement>
      ) : (
        <>
          <p className="text-muted-foreground">{t('voice_profile.attest_explain')}</p>
          <div className="flex flex-wrap gap-2">
            <Button variant="outline" size="sm" disabled={busy} onClick={() => attest.mutate('own_voice')}>
              {t('voice_profile.attest_own_voice')}
            </Button>
            <Button variant="outline" size="sm" disabled={busy} onClick={() => attest.mutate('speaker_permission')}>
              {t('voice_profile.attest_permission')}
            </Button>
          </div>
        </>
      )}
      {attest.isError && (
        <p role="alert" className="text-xs text-destructive-foreground">
          {t('voice_profile.consent_failed', { message: describeError(attest.error) })}
        </p>
      )}
    </div>
  );
}
