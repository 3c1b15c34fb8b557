import { setStepElsewhere, stepController, stepElsewhere } from './step-state.ts';

/** A step stays with the window that began it, which may be closed meanwhile. The others ask now and then. */
const ASK_EVERY_MS = 5000;
/** That window may have a long dub to draw first. */
const ANSWER_MS = 3000;

type Word = 'who works?' | 'I do' | 'stop';

const windows = new BroadcastChannel('ondrelle.dub-step');
const say = (word: Word) => windows.postMessage(word);
let onAnswer = () => {};
let onStop = () => {};

windows.onmessage = ({ data }: MessageEvent<Word>) => {
  if (data === 'I do') onAnswer();
  else if (!stepController()) return;
  else if (data === 'stop') onStop();
  else say('I do');
};

/** Whether another window has a step at work. */
export const findStepElsewhere = (): Promise<boolean> =>
  new Promise((resolve) => {
    onAnswer = () => resolve(true);
    setTimeout(() => resolve(false), ANSWER_MS);
    say('who works?');
  });

let watch = 0;

/** Another window is at work. Calls back when that window is gone and has left its step. */
export function followStepElsewhere(onGone: () => void): void {
  setStepElsewhere(true);
  const look = async () => {
    if ((await findStepElsewhere()) || !stepElsewhere()) return;
    leaveStepElsewhere();
    onGone();
  };
  clearInterval(watch);
  watch = window.setInterval(() => void look(), ASK_EVERY_MS);
}

/** It has come to its end. */
export function leaveStepElsewhere(): void {
  clearInterval(watch);
  setStepElsewhere(false);
}

export const stopStepElsewhere = (): void => say('stop');
/** For whoever can stop the step that runs here. */
export const onStopAsked = (stop: () => void): void => void (onStop = stop);
