/**
 * Says that the download of label has begun and where to follow it.
 */
export default {
  started: '{{label}} is being downloaded. You can follow it under Settings → Models. Try again when it is there.',
} as const;
