import { ArrowRight, ShieldCheck } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { useTranslation } from '#page/i18n/index.ts';

/** The way of a call, and what keeps everybody else out. */
export function HowItWorks({ target }: { target: string }) {
  const { t } = useTranslation();
  const stages = [
    t('twilioIntegration.flowTwilio'),
    t('twilioIntegration.flowTunnel'),
    t('twilioIntegration.flowGateway', { target }),
    t('twilioIntegration.flowStudio'),
  ];
  const safeguards = [
    t('twilioIntegration.securitySigned'),
    t('twilioIntegration.securityTokens'),
    t('twilioIntegration.securityIsolation'),
    t('twilioIntegration.securitySecret'),
  ];
  return (
    <Disclosure label={t('twilioIntegration.howItWorks')} className="grid gap-4 pt-2">
      <ol aria-label={t('twilioIntegration.flowLabel')} className="flex flex-wrap items-center gap-2">
        {stages.map((stage, index) => (
          <li key={stage} className="flex items-center gap-2">
            {index > 0 && <ArrowRight aria-hidden className="turns size-3.5 text-icon-muted" />}
            <span className="rounded-md border px-2 py-1 wrap-anywhere">{stage}</span>
          </li>
        ))}
      </ol>
      <ul className="grid gap-1.5 text-muted-foreground">
        {safeguards.map((safeguard) => (
          <li key={safeguard} className="flex items-start gap-2">
            <ShieldCheck aria-hidden className="mt-0.5" />
            {safeguard}
          </li>
        ))}
      </ul>
    </Disclosure>
  );
}
