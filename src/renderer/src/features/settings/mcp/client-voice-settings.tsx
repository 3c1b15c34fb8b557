/*
 * Lists the saved pairings of client and voice, lets the user remove one after a confirmation, and
 * ends with the form for adding another. Two queries feed it: the pairings themselves and the
 * voice profiles, which supply both the names on the badges and the options of the form. Removing
 * and adding both refresh the pairings query, so the list follows without any local copy.
 */
import { Bot, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { BackendSettings } from '#page/components/settings/backend-settings.tsx';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { ConfirmDialog } from '#page/components/ui/confirm-dialog.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { guideUrl } from '#page/lib/failure/docs-links.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import { AddClientVoice, DEFAULT_VOICE } from './add-client-voice.tsx';
import { removeClientVoice, useClientVoices } from './client-voices.ts';

/** Which outside tool speaks with which voice. */
export function ClientVoiceSettings() {
  const { t } = useTranslation();
  // The empty default lets the list render before data arrives; isPending then tells "still
  // loading" (skeleton) from "none saved" (note).
  const { data: choices = [], isPending, error } = useClientVoices();
  const { data: profiles = [], isPending: awaitsVoices } = useProfiles();
  // Kept apart from the open flag: closing the dialog leaves the id alone, so its texts still name
  // the client while it goes away.
  const [asked, setAsked] = useState('');
  const [asking, setAsking] = useState(false);
  const usual = t('settings.mcp_default_voice');
  // The default entry comes first and carries DEFAULT_VOICE, which the form turns into null when
  // it saves.
  const voices = [
    { value: DEFAULT_VOICE, label: usual },
    ...profiles.map(({ id, name, image_url }) => ({ value: id, label: name, imageUrl: image_url })),
  ];
  // Null gives the default voice's name and a known id its profile's name. An id that no loaded
  // profile has is shown as it is, which also covers the time before the profiles arrive.
  const voiceOf = (id: string | null) => (id ? (profiles.find((profile) => profile.id === id)?.name ?? id) : usual);

  return (
    <BackendSettings silent>
      <SettingsSection title={t('settings.mcp_title')} icon={<Bot />}>
        <SettingsRow id="sharing-mcp-overview" title={t('settings.mcp_desc')} description={t('settings.mcp_hint')}>
          <ExternalLink href={guideUrl('mcp')}>{t('common.learn_more')}</ExternalLink>
        </SettingsRow>
        {error && <SettingsActionError asRow title={t('settings.mcp_load_failed')} detail={describeError(error)} />}
        {choices.map(({ client_id: id, label, profile_id }) => (
          <SettingsRow
            key={id}
            id={`mcp-binding-${id}`}
            title={<bdi>{label || id}</bdi>}
            description={label && <bdi dir="ltr">{id}</bdi>}
          >
            <Badge variant="outline">{voiceOf(profile_id)}</Badge>
            <IconTool
              label={t('settings.mcp_remove', { clientId: id })}
              onClick={() => {
                // The click only records which client is meant; removeClientVoice runs from the
                // dialog's confirm.
                setAsked(id);
                setAsking(true);
              }}
            >
              <Trash2 />
            </IconTool>
          </SettingsRow>
        ))}
        {choices.length === 0 &&
          (isPending ? (
            <SettingsRowsSkeleton label={t('common.loading')} rows={1} />
          ) : (
            <SettingsNote>{t('settings.mcp_empty')}</SettingsNote>
          ))}
        <AddClientVoice voices={voices} awaitsVoices={awaitsVoices} />
      </SettingsSection>
      <ConfirmDialog
        open={asking}
        onOpenChange={setAsking}
        title={t('settings.mcp_delete_confirm_title')}
        description={t('settings.mcp_delete_confirm', { clientId: asked })}
        confirmLabel={t('settings.mcp_remove', { clientId: asked })}
        onConfirm={() => removeClientVoice(asked)}
      />
    </BackendSettings>
  );
}
