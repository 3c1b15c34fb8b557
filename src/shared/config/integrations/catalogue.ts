import { outsideAddresses } from '../outside-addresses.ts';
import { integrationCategories, services, type IntegrationCategory } from './services.ts';

export interface IntegrationEntry {
  name: string;
  /** The part of its page's address that names it, and what joins it to its setup. */
  slug: string;
  /** Null while it has no place outside this machine. */
  url: string | null;
  category: IntegrationCategory;
}

/** They come first, in this order. */
const FOREMOST = [
  'Twilio',
  'Plivo',
  'Telnyx',
  'n8n',
  'Zapier',
  'Make',
  'GitHub',
  'GitHub Container Registry',
  'Docker',
  'Model Context Protocol',
  'OpenAI Agents',
  'Claude Code',
  'Cursor',
  'Codex CLI',
  'Ondrelle API',
];

export const integrationSlug = (name: string) =>
  name
    .toLowerCase()
    .replace(/[^a-z\d]+/g, '-')
    .replace(/^-|-$/g, '');

const entry = (name: string, url: string | null, category: IntegrationCategory): IntegrationEntry => ({
  name,
  slug: integrationSlug(name),
  url,
  category,
});

const rank = ({ name }: IntegrationEntry) => (FOREMOST.includes(name) ? FOREMOST.indexOf(name) : FOREMOST.length);

/** Whatever works with speech software, also what Ondrelle has no setup for yet. */
export const integrationCatalogue: readonly IntegrationEntry[] = [
  entry('Ondrelle API', outsideAddresses.repository?.home ?? null, 'comms'),
  ...integrationCategories.flatMap((category) =>
    Object.entries(services[category]).map(([name, url]) => entry(name, url, category)),
  ),
].toSorted((a, b) => rank(a) - rank(b));
