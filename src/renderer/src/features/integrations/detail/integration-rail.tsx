/*
 * Lists what an integration can do as badges and, if it has a website, shows the address with a
 * link to it. It returns bare sections without a wrapper, so the spacing between them comes from
 * the rail they are placed in.
 */
import type { IntegrationEntry } from '#shared/config/integrations/catalogue.ts';
import { ExternalLink } from '#page/components/external-link.tsx';
import { SectionLabel } from '#page/components/section-label.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { IntegrationSetup } from '../setups/setup.ts';
import { shownAddress } from '../shown-address.ts';
import { WorksWith } from '../works-with.tsx';

/** What the integration can do, and where it is at home. */
export function IntegrationRail({ entry: { url }, setup }: { entry: IntegrationEntry; setup: IntegrationSetup }) {
  const { t } = useTranslation();
  // Each capability is both the React key and the end of a translation key, so it must occur once
  // in the setup and have a text under integrationCatalog.capability. The visible address goes
  // through shownAddress, while the link gets the full one. It is set left to right so that its
  // parts keep their order in right-to-left languages. Without an address the whole section is
  // dropped, label included.
  return (
    <>
      <section className="grid gap-2.5">
        <SectionLabel>{t('integrationCatalog.capabilitiesTitle')}</SectionLabel>
        <WorksWith />
        <ul className="flex flex-wrap gap-1.5">
          {setup.capabilities.map((capability) => (
            <li key={capability}>
              <Badge variant="outline">{t(`integrationCatalog.capability.${capability}`)}</Badge>
            </li>
          ))}
        </ul>
      </section>
      {url && (
        <section className="grid justify-items-start gap-2.5">
          <SectionLabel>{t('integrationCatalog.websiteTitle')}</SectionLabel>
          <bdi dir="ltr" className="max-w-full break-words">
            {shownAddress(url)}
          </bdi>
          <ExternalLink href={url}>{t('common.open')}</ExternalLink>
        </section>
      )}
    </>
  );
}
