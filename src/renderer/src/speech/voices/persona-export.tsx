/*
 * Offers a voice as a file to save, with or without its reference clip. Pressing the button runs a
 * mutation that first tries to have the file saved straight from the backend's address, and
 * otherwise fetches it and saves it from the page. A file that was saved is confirmed by a toast,
 * a cancelled one passes silently, and a failure is explained under the button.
 */
import { useMutation } from '@tanstack/react-query';
import { Download } from 'lucide-react';
import { useState } from 'react';
import { portableFilename } from '#shared/utils/portable-filename.ts';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { ApiError, describeError } from '#page/lib/api/api-error.ts';
import { apiAddress, apiFetch } from '#page/lib/api/client.ts';
import { saveBackendFile, saveLocalFile } from '#page/lib/files/save.ts';
import { toast } from '#page/lib/toast.ts';
import type { AskedOf } from '#shared/wire/route.ts';
import * as personaRoutes from '#shared/wire/routes/personas.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';

/**
 * These two statuses get a message of their own. For `TOO_LARGE` the error's own description is
 * shown; `NO_AUDIO` has a fixed text, and anything else gets the general one.
 */
const NO_AUDIO = 503;
const TOO_LARGE = 413;

/** The host asks for the bundle only once there is a place for it. */
async function exportPersona({ id, name }: VoiceProfile, withClip: boolean): Promise<boolean> {
  // `satisfies` checks path and query against the route without widening their type. Both ways of
  // saving below use this same object, so they ask for the same content.
  const asked = { path: { id }, query: { include_reference: withClip } } satisfies AskedOf<typeof personaRoutes.pack>;
  const suggestedName = portableFilename(`${name.trim()}.kssvoice`, 'persona');
  // The second way is taken only if the first gives null or undefined. A cancelled save is a
  // result too, so it doesn't fall through to a second attempt, and the bundle isn't fetched into
  // memory unless it is needed there.
  const saved =
    (await saveBackendFile({ url: apiAddress(personaRoutes.pack, asked), suggestedName, method: 'POST' })) ??
    (await saveLocalFile(await (await apiFetch(personaRoutes.pack, asked)).blob(), suggestedName));
  // False means that the person cancelled. That is not an error: the mutation succeeds, and only
  // the toast is left out.
  return !saved.canceled;
}

interface PersonaExportProps {
  profile: VoiceProfile;
  /** The voice is being edited: the file has it as it was saved last. */
  unsaved: boolean;
  disabled?: boolean;
}

/** Writes a voice to a file that brings it back, here or on another computer. */
export function PersonaExport({ profile, unsaved, disabled = false }: PersonaExportProps) {
  const { t } = useTranslation();
  const [withClip, setWithClip] = useState(true);
  const save = useMutation({
    mutationFn: () => exportPersona(profile, withClip),
    onSuccess: (saved) => {
      if (saved) toast.success(tr('voice_profile.persona_exported'));
    },
  });
  const busy = save.isPending;
  // Undefined when the failure isn't an `ApiError`, for example one from writing the file; the
  // general message is shown then.
  const status = save.error instanceof ApiError ? save.error.status : undefined;
  return (
    <DisclosureSection title={t('voice_profile.persona_export')}>
      <div className="grid justify-items-start gap-3">
        <label className="flex items-start gap-2.5">
          <Checkbox className="mt-0.5" checked={withClip} disabled={busy || disabled} onCheckedChange={setWithClip} />
          <span className="grid gap-0.5">
            {t('voice_profile.persona_include_ref')}
            <span className="text-xs text-muted-foreground">{t('voice_profile.persona_include_ref_hint')}</span>
          </span>
        </label>
        {unsaved && <p className="text-muted-foreground">{t('voice_profile.unsaved_left_out')}</p>}
        <Button variant="outline" disabled={busy || disabled} aria-busy={busy} onClick={() => save.mutate()}>
          {busy ? <Spinner /> : <Download aria-hidden />}
          {busy ? t('voice_profile.persona_exporting') : t('voice_profile.persona_export')}
        </Button>
        {save.isError && (
          <p role="alert" className="text-xs text-destructive-foreground">
            {status === TOO_LARGE
              ? describeError(save.error)
              : t(
                  status === NO_AUDIO ? 'voice_profile.persona_export_no_audio' : 'voice_profile.persona_export_failed',
                )}
          </p>
        )}
      </div>
    </DisclosureSection>
  );
}
