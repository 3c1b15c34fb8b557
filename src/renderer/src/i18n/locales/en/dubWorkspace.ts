/**
 * Labels the dubbing editor, its list of lines to check and the step that makes a story from a
 * dub. createStoryConfirm warns about the one-sided effect: story and cast are replaced, the dub
 * is not.
 */
export default {
  createStory: 'Make a story',
  createStoryConfirm:
    'The speakers and lines of this dub replace your current story and its cast. The dub itself stays as it is.',
  end: 'End',
  issueCount: 'To check: {{total}}',
  issuePosition: 'To check: {{current}} of {{total}}',
  nextIssue: 'Next line to check',
  previousIssue: 'Previous line to check',
  start: 'Start',
  storyBusy: 'Finish or stop the story or audiobook that is being made first.',
  storySpeaker: 'Speaker',
  title: 'Dubbing',
  transcriptIssues: 'Lines to check',
} as const;
