/*
 * Lets the user pick the server for model downloads: automatically, from presets, or by a typed
 * address. All three ways end in choose(), which writes through useMirror, while the automatic
 * mode adds a button that runs a test through the same setting. The backend's state drives what is
 * shown; the only local state is the address being typed.
 */
import { isolate } from '#page/lib/format/isolate.ts';
import { Check, Globe } from 'lucide-react';
import { useState, type FormEvent } from 'react';
import { FieldWarning } from '#page/components/settings/field-warning.tsx';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { CodeInput } from '#page/components/ui/code-input.tsx';
import { RadioCard, RadioCards } from '#page/components/ui/radio-card.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { readAgain } from '#page/lib/api/backend-setting.ts';
import type { MirrorState } from '#shared/wire/outside.ts';
import { hostOf, isChosen, namesUser, useMirror } from './mirror.ts';

/** Where models are downloaded from. */
export function MirrorSettings() {
  const { t } = useTranslation();
  const setting = useMirror();
  const { state: mirror, busy } = setting;
  // Null means the field shows mirror.configured. Any string, even an empty one, is a draft that
  // takes precedence over it.
  const [typed, setTyped] = useState<string | null>(null);

  // A truthy result from change() keeps the draft, so a refused address can be corrected.
  // Otherwise the draft is dropped and the field goes back to the configured address, also after a
  // preset or the automatic choice was picked.
  async function choose(url: string, mode: 'auto' | 'manual') {
    if (!(await setting.change({ url, mode }, 'choose'))) setTyped(null);
  }

  return (
    <SettingsSection title={t('models.mirror_title')} icon={<Globe />}>
      <div className="flex flex-wrap items-center justify-between gap-x-6 px-4 py-3 text-xs text-muted-foreground">
        <p>{t('models.mirror_description')}</p>
        <SavedNote>{setting.done?.name === 'choose' && t('models.mirror_saved')}</SavedNote>
      </div>
      {mirror && (
        <>
          <div className="px-4 py-3">
            <MirrorChoice mirror={mirror} disabled={busy} onChoose={choose} />
          </div>
          {mirror.mode === 'auto' && (
            <AutoTest
              mirror={mirror}
              busy={busy}
              testing={setting.running === 'test'}
              onTest={() => void setting.change('test', 'test')}
            />
          )}
          <CustomMirror
            address={typed ?? mirror.configured}
            busy={busy}
            onType={(next) => {
              setTyped(next);
              // The saved note depends on setting.done, so the last result is let go as soon as
              // the text is edited.
              setting.forget();
            }}
            onSave={(url) => void choose(url, 'manual')}
          />
          {mirror.restart_required && (
            <output className="block px-4 py-3 text-xs text-muted-foreground">{t('models.mirror_restart_note')}</output>
          )}
        </>
      )}
      {!mirror && setting.isPending && <SettingsRowsSkeleton label={t('preferences.loading')} />}
      {setting.failed && <SettingsRetry reason={setting.failure?.reason} onRetry={() => readAgain(setting)} />}
    </SettingsSection>
  );
}

/** What keeps the automatic choice from naming a server; null when it names one. */
const autoTrouble = ({ auto }: MirrorState): PlainKey | null => {
  // No auto result at all counts as untested, which is kept apart from a test that reached
  // nothing.
  if (!auto) return 'models.mirror_auto_untested';
  return auto.reachable ? null : 'models.mirror_auto_offline';
};

interface MirrorChoiceProps {
  mirror: MirrorState;
  disabled: boolean;
  onChoose: (url: string, mode: 'auto' | 'manual') => unknown;
}

/**
 * Cards are identified by "auto" or by a preset's position as a string, not by its url. A preset's
 * url may be empty; its label then stands in for the host.
 */
function MirrorChoice({ mirror, disabled, onChoose }: MirrorChoiceProps) {
  const { t } = useTranslation();
  const trouble = autoTrouble(mirror);
  // Gives -1 when the configured address matches no preset, as with a custom one; "-1" then
  // selects no card. If the second preset matches, apart from a slash at the end, the value is
  // "1".
  const preset = mirror.presets.findIndex(({ url }) => isChosen(mirror, url));
  const chosen = mirror.mode === 'auto' ? 'auto' : String(preset);
  const mark = (value: string) => value === chosen && <Check aria-hidden className="size-3.5 self-center" />;
  return (
    <RadioCards
      aria-label={t('models.mirror_title')}
      value={chosen}
      disabled={disabled}
      onValueChange={(value) => {
        // The automatic choice sends an empty url. For a preset, "1" is turned back into index 1
        // and that preset's url is sent as a manual choice.
        if (value === 'auto') onChoose('', 'auto');
        else onChoose(mirror.presets[Number(value)]?.url ?? '', 'manual');
      }}
    >
      <RadioCard value="auto" title={t('clone.auto')} meta={mark('auto')}>
        {trouble ? t(trouble) : mirror.auto?.endpoint}
      </RadioCard>
      {mirror.presets.map(({ label, url }, at) => (
        <RadioCard key={url} value={String(at)} title={label} meta={mark(String(at))}>
          {url ? hostOf(url) : label}
        </RadioCard>
      ))}
    </RadioCards>
  );
}

/**
 * busy covers any running change and locks the button; testing is true for the test alone and
 * shows the spinner.
 */
interface AutoTestProps {
  mirror: MirrorState;
  busy: boolean;
  testing: boolean;
  onTest: () => void;
}

function AutoTest({ mirror, busy, testing, onTest }: AutoTestProps) {
  const { t } = useTranslation();
  const trouble = autoTrouble(mirror);
  // Stays undefined without a test result. The typeof check below lets 0 through as a real
  // measurement, and 41.6 shows as "42 ms"; a reachable server without a number reads as untested.
  const latency = mirror.auto?.latency_ms;
  return (
    <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-3">
      <output className="text-xs text-muted-foreground tabular-nums">
        {trouble
          ? t(trouble)
          : typeof latency === 'number'
            ? isolate(`${Math.round(latency)} ms`)
            : t('models.mirror_auto_untested')}
      </output>
      <Button variant="outline" disabled={busy} aria-busy={testing} onClick={onTest}>
        {testing && <Spinner />}
        {t('models.mirror_auto_test')}
      </Button>
    </div>
  );
}

/**
 * The parent owns the address: onType reports edits, and onSave hands back the same text, which
 * useMirror trims before sending.
 */
interface CustomMirrorProps {
  address: string;
  busy: boolean;
  onType: (address: string) => void;
  onSave: (address: string) => void;
}

function CustomMirror({ address, busy, onType, onSave }: CustomMirrorProps) {
  const { t } = useTranslation();
  const refused = namesUser(address);
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Repeats the button's condition, so that a submit event alone can't save a refused address.
    if (!refused) onSave(address);
  };
  return (
    <SettingsRow
      id="mirror-custom"
      title={t('models.mirror_custom_url')}
      className="min-h-0 pb-2"
      below={
        <form className="flex flex-wrap items-center gap-2" onSubmit={submit}>
          <CodeInput
            type="url"
            className="w-auto flex-[1_1_14rem]"
            aria-labelledby="mirror-custom"
            placeholder="https://models.example"
            value={address}
            onValueChange={onType}
          />
          <Button type="submit" variant="outline" disabled={busy || refused}>
            {t('common.save')}
          </Button>
          <FieldWarning>{refused && t('models.mirror_no_password')}</FieldWarning>
        </form>
      }
    />
  );
}
