/** The kinds of files that lines can be read from. */
export const SUBTITLES = '.srt,.vtt,application/x-subrip,text/vtt';
