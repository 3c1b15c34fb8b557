import { createRecording } from '../recording/recording.ts';

/** What is recorded to be written down, such as an interview: it goes on whatever page shows, until somebody stops it. */
export const speechRecording = createRecording(false, { draft: 'recorded-speech' });

let isOpen = false;

/** From the first visit on. What an earlier start of the application has left is taken up with it. */
export function openSpeechRecording(): void {
  if (isOpen) return;
  isOpen = true;
  speechRecording.open();
}
