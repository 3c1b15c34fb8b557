/**
 * Fills the home page with its title, contributor labels and invitations to the main tasks. The
 * task texts describe a result, such as turning speech into text, rather than name a tool.
 */
export default {
  all: 'All',
  allContributors: 'All contributors',
  audiobook: 'Turn a book into an audiobook',
  coreTeam: 'Core team',
  creatorCoreTeam: 'Creator and core team',
  design: 'Describe a voice, and hear it',
  dub: 'Give a video another language',
  follow: 'Follow',
  stories: 'Tell a story with several voices',
  subtitle:
    'An open studio for speech on your own computer. Clone and design voices in many languages, dub videos, dictate, transcribe and make audiobooks.',
  title: 'Ondrelle, open source',
  transcribe: 'Turn speech into text',
  website: 'Website',
} as const;
