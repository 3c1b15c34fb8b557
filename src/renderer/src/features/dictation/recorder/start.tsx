import { createRoot } from 'react-dom/client';
// Applied to the page before anything is drawn.
import '#page/lib/theme/appearance.ts';
import '#page/lib/theme/theme.ts';
import { readyToDraw } from '#page/i18n/runtime.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { installConsoleCapture } from '#page/lib/diagnostics/console-capture.ts';
import { playBackLocalStore } from '#page/lib/storage/local-store.ts';
import { startPersistence } from '#page/lib/storage/page-storage.ts';
import { CaptureWidget } from './capture-widget.tsx';
import { Recorder } from './recorder.ts';

installConsoleCapture();
startPersistence('readonly');
// What is written before counts as newer than what the disk had missed; nobody has said a word by then.
void playBackLocalStore();

const root = createRoot(document.getElementById('root')!);
void readyToDraw.then(() => root.render(<CaptureWidget recorder={new Recorder(getBridge()?.capture)} />));
