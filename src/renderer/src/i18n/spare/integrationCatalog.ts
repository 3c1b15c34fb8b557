/**
 * Texts for a catalogue of tools, which say beforehand when a button leaves for another website.
 */
export default {
  description: 'Find tools that work with Ondrelle.',
  externalHint: 'Ondrelle has no setup for this. The button opens the provider’s website.',
  externalLink: 'Link to another website',
  featured: 'Featured',
} as const;
