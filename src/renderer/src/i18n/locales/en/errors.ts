/**
 * Tells the user that one page failed while the others still work.
 */
export default {
  desc: 'The rest of Ondrelle still works. Go to another page, or try this one again.',
  openDocs: 'How to fix this',
  searchIssues: 'Search similar reports',
  title: 'This page ran into a problem',
  tryAgain: 'Retry',
} as const;
