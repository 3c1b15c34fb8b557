import { guideUrl } from '#page/lib/failure/docs-links.ts';
import type { IntegrationSetup } from './setup.ts';

/** Set up step by step in a panel of its own. */
export const telephony = (): IntegrationSetup => ({
  capabilities: ['phoneCalls'],
  tagline: 'integrationCatalog.tagline.twilio',
  docs: guideUrl('twilio'),
});
