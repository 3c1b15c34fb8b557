import type { TrayLabels } from '#bridge/inputs.ts';
import type { ShellTray, TrayItem } from '#shell/port.ts';

export interface CaptureState {
  capturing: boolean;
  canStart: boolean;
}
interface Actions {
  start: () => void;
  stop: () => void;
  /** Somebody may be about to click: the window that has the keyboard now is the one to write into. */
  prime: () => void;
}
interface AppActions {
  show: () => void;
  openSettings: () => void;
  exit: () => void;
}

/** The icon beside the clock: it tells whether somebody is being listened to, and starts and ends that. */
export class CaptureTray {
  readonly #tray: ShellTray;
  readonly #images: { idle: string; recording: string };
  readonly #app: AppActions;
  #capture: Actions | undefined;
  #labels: TrayLabels | undefined;

  constructor(tray: ShellTray, images: { idle: string; recording: string }, app: AppActions) {
    this.#tray = tray;
    this.#images = images;
    this.#app = app;
    tray.onClick(app.show);
    tray.onApproach(() => this.#capture?.prime());
  }

  connect(capture: Actions): void {
    this.#capture = capture;
  }

  setLabels(labels: TrayLabels): void {
    this.#labels = labels;
  }

  refresh(state: CaptureState): void {
    const labels = this.#labels;
    // The page knows the words, and has not come yet.
    if (!labels) return;
    this.#tray.setImage(state.capturing ? this.#images.recording : this.#images.idle);
    this.#tray.setMenu(this.#menu(labels, state));
  }

  #menu(labels: TrayLabels, { capturing, canStart }: CaptureState): TrayItem[] {
    return [
      { label: labels.show, click: this.#app.show },
      { separator: true },
      {
        label: capturing ? labels.stop : labels.start,
        enabled: capturing || canStart,
        click: () => (capturing ? this.#capture?.stop() : this.#capture?.start()),
      },
      { label: labels.settings, click: this.#app.openSettings },
      { separator: true },
      { label: labels.exit, click: this.#app.exit },
    ];
  }
}
