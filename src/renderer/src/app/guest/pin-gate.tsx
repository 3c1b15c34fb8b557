/*
 * Asks for the PIN and keeps the person here until a knock is answered with `welcome`. PinGate
 * holds the latest refusal and picks the screen by it; PinForm knocks and hands each other answer
 * back up. Typing clears the refusal, so an error stands only until the next change of the field.
 */
import { useEffect, useRef, useState, type FormEvent } from 'react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Field, FieldError, FieldHint, FieldLabel } from '#page/components/ui/field.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { knock, type Answer } from './knock.ts';

/**
 * `misnamed` has no text here because PinGate draws OtherAddress for it. The keys also limit what
 * PinForm accepts as a refusal.
 */
const REFUSALS = { unknown: 'network.pin_wrong', paused: 'network.pin_paused', away: 'network.pin_away' } as const;

interface PinGateProps {
  /** Why the person wasn't let in with what they came with. */
  first: Exclude<Answer, 'welcome'> | undefined;
  onWelcome: () => void;
}

/** Stands in the studio's place on another device, until it has given the PIN. */
export function PinGate({ first, onWelcome }: PinGateProps) {
  const { t } = useTranslation();
  // `first` is only the starting value: a later change of the prop would not show.
  const [refusal, setRefusal] = useState(first);
  return (
    <div className="fixed inset-0 z-50 flex flex-col bg-background">
      <header className="title-bar px-3.5">
        <BrandMark className="size-5" />
        <span className="text-base font-semibold">{t('app.name')}</span>
      </header>
      <main className="min-h-0 flex-1 overflow-y-auto">
        <div className="mx-auto w-[min(100%-2*var(--margin),22rem)] pt-[clamp(1.5rem,12vh,7rem)] pb-6">
          {refusal === 'misnamed' ? (
            <OtherAddress />
          ) : (
            <PinForm refusal={refusal} onRefusal={setRefusal} onWelcome={onWelcome} />
          )}
        </div>
      </main>
    </div>
  );
}

/** No PIN helps here. */
function OtherAddress() {
  const { t } = useTranslation();
  return (
    <div className="grid gap-3">
      <h1 className="text-xl font-semibold text-balance">{t('network.misnamed')}</h1>
      <p className="text-muted-foreground">{t('network.misnamed_hint')}</p>
    </div>
  );
}

interface PinFormProps {
  refusal: keyof typeof REFUSALS | undefined;
  onRefusal: (refusal: PinGateProps['first']) => void;
  onWelcome: () => void;
}

function PinForm({ refusal, onRefusal, onWelcome }: PinFormProps) {
  const { t } = useTranslation();
  const field = useRef<HTMLInputElement>(null);
  useEffect(() => field.current?.focus(), []);
  const [pin, setPin] = useState('');
  const [busy, setBusy] = useState(false);

  async function enter(event: FormEvent) {
    event.preventDefault();
    // A submit while a knock is under way would send the PIN a second time.
    if (busy || !pin) return;
    setBusy(true);
    const answer = await knock(pin);
    // No `finally` is needed: `knock` turns a lost connection or a timeout into `away` instead of
    // throwing, so the button comes back either way.
    setBusy(false);
    if (answer === 'welcome') return onWelcome();
    // With `misnamed`, PinGate takes this form away, and the typed PIN goes with it.
    onRefusal(answer);
  }

  return (
    <form className="grid gap-5" onSubmit={(event) => void enter(event)}>
      <h1 className="text-xl font-semibold text-balance">{t('network.pin_title')}</h1>
      <Field invalid={refusal !== undefined}>
        <FieldLabel>{t('network.pin')}</FieldLabel>
        <Input
          ref={field}
          value={pin}
          inputMode="numeric"
          autoComplete="off"
          maxLength={12}
          className="h-11 font-mono text-xl tracking-[0.2em]"
          onValueChange={(typed) => {
            // Everything but the digits 0 to 9 is dropped, so a pasted "12 34-5" becomes "12345",
            // and letters alone leave the field empty and the button disabled.
            setPin(typed.replace(/\D/g, ''));
            onRefusal(undefined);
          }}
        />
        <FieldHint>{t('network.pin_hint')}</FieldHint>
        {refusal && (
          <FieldError match role="alert">
            {t(REFUSALS[refusal])}
          </FieldError>
        )}
      </Field>
      <Button type="submit" className="justify-self-start" disabled={busy || !pin}>
        {busy && <Spinner />}
        {t('network.connect')}
      </Button>
    </form>
  );
}
