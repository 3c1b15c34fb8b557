export default {
  desc: 'Desc',
  openDocs: 'Open docs',
  searchIssues: 'Search issues',
  title: 'Title',
  tryAgain: 'Try again',
} as const;
