/*
 * Shows the building blocks of the settings pages with sample values: rows in several layouts,
 * notes on success and failure, meters, usage figures, a code block and a QR code. Nothing is read
 * from or written to real settings. The component holds no state, so fields, switches and radio
 * cards begin with default values and manage themselves, and the Save buttons have no handler.
 * Figures and their captions are typed by hand on both sides, so a changed number must be changed
 * in its text too.
 */
import { Cpu, HardDrive, RotateCcw } from 'lucide-react';
import { CodeBlock } from '#page/components/code-block.tsx';
import { CopyButton } from '#page/components/copy-button.tsx';
import { Figure, Figures } from '#page/components/figures.tsx';
import { QrCode } from '#page/components/qr-code.tsx';
import { FailureNote } from '#page/components/settings/failure-note.tsx';
import { RowInput } from '#page/components/settings/row-input.tsx';
import { SavedNote } from '#page/components/settings/saved-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Meter } from '#page/components/ui/meter.tsx';
import { RadioCard, RadioCards } from '#page/components/ui/radio-card.tsx';
import { Switch } from '#page/components/ui/switch.tsx';
import { Textarea } from '#page/components/ui/textarea.tsx';
import { Section } from './section.tsx';

/**
 * Each doubled backslash in the template literal becomes a single one in the string. It ends the
 * line, so a shell reads the four lines as one command. The line breaks and the indent of two
 * spaces are part of the text and appear in the code block as written here.
 */
const command = `curl http://127.0.0.1:3900/v1/audio/speech \\
  -H "Content-Type: application/json" \\
  -d '{"model":"tts-1","voice":"default","input":"Hello from Ondrelle.","response_format":"wav"}' \\
  --output speech.wav`;

export function SettingsKitSection() {
  // The disk numbers agree with each other: 475.93 less 468.55 leaves 7.38, which the callout
  // gives as 7.4 GB free. The two `RowInput` fields take their accessible name through
  // `aria-labelledby`, which repeats the `id` of the row around them, so rename both together. The
  // default of the radio cards must equal the `value` of one card, here 'everything'. In the
  // failure note `name` and `error` are empty, which leaves `reason` as the one text supplied. The
  // copy button beside the command is given the base address, not the command itself.
  return (
    <Section title="Settings, figures and codes">
      <div className="@container/settings grid gap-8">
        <SettingsSection title="Space in use" icon={<HardDrive />}>
          <Callout asRow tone="error" title="Critically low disk space: 7.4 GB free. Ondrelle needs at least 10 GB." />
          <div className="px-4 py-3 [--meter-height:6px]">
            <Meter label="/home" value={468.55} max={475.93} text="468.55 GB / 475.93 GB" tone="error" />
          </div>
          <SettingsRow
            id="kit-words"
            variant="stacked"
            title="Names and special words"
            description="Write names, technical terms or spellings that you will say."
          >
            <Textarea aria-label="Names" defaultValue="Ondrelle, Trieste, van Holt, Calder" />
            <Button variant="outline">Save</Button>
          </SettingsRow>
          <SettingsRow
            id="kit-reset"
            title={
              <>
                GIF <span className="font-normal text-muted-foreground">→</span> jiff
              </>
            }
            description="Respelling · all languages"
            below={
              <RadioCards aria-label="Reset" defaultValue="everything">
                <RadioCard value="settings" title="Settings" meta="12 KB">
                  The settings of the interface and of the backend. Your work and saved keys stay.
                </RadioCard>
                <RadioCard value="everything" title="Everything" meta="74.41 GB">
                  Also your voices, takes, projects and transcriptions.
                </RadioCard>
              </RadioCards>
            }
          >
            <Switch defaultChecked aria-label="Use" />
          </SettingsRow>
          <SettingsRow id="kit-address" title="Address" description="Up to and including /v1.">
            <SavedNote>Saved</SavedNote>
            <RowInput aria-labelledby="kit-address" defaultValue="http://127.0.0.1:8000/v1" />
          </SettingsRow>
          <SettingsRow id="kit-key" title="Key">
            <RowInput secret aria-labelledby="kit-key" defaultValue="a secret" />
          </SettingsRow>
          <SettingsRow id="kit-failure" title="Proxy">
            <FailureNote failure={{ name: undefined, error: null, reason: 'The disk is full' }} />
            <Button variant="outline">Save</Button>
          </SettingsRow>
          <SettingsRetry reason="The speech backend is still starting" onRetry={() => undefined} />
          <SettingsRowsSkeleton label="Loading" rows={1} rowHeight="77px" />
        </SettingsSection>
        <SettingsSection title="Usage" icon={<RotateCcw />}>
          <Figures>
            <Figure value="1,284" label="Takes" hint="since 14/03/2026" />
            <Figure value="27 h 46 m" label="Sound made" />
            <Figure value="23" label="Voices" />
            <Figure value="118" label="Active days" />
          </Figures>
        </SettingsSection>
      </div>
      <div className="grid grid-cols-2 gap-4">
        <Meter icon={<Cpu />} label="CPU" value={14} text="14%">
          <p className="flex justify-between ps-6 text-xs text-muted-foreground">
            <span>Ryzen 7 7700</span>
            <span>8C / 16T</span>
          </p>
        </Meter>
        <Meter label="RAM" value={11.4} max={32} text="11.4 / 32 GB" />
      </div>
      <CodeBlock
        title="Text to speech with curl"
        description="Tools on this computer need no key."
        code={command}
        actions={<CopyButton iconOnly text="http://127.0.0.1:3900/v1" label="Copy the address" />}
      />
      <QrCode value="http://192.168.178.24:3904/?pin=482916" label="Address for other devices" />
    </Section>
  );
}
