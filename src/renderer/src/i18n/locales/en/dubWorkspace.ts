export default {
  createStory: 'Create story',
  createStoryConfirm: 'Create story confirm',
  end: 'End',
  issueCount: 'Issue count {{total}}',
  issuePosition: 'Issue position {{current}} {{total}}',
  nextIssue: 'Next issue',
  previousIssue: 'Previous issue',
  start: 'Start',
  storyBusy: 'Story busy',
  storySpeaker: 'Story speaker',
  title: 'Title',
  transcriptIssues: 'Transcript issues',
} as const;
