import { createRoot } from 'react-dom/client';
// Its look follows the person's choices on this device.
import '#page/lib/theme/appearance.ts';
import '#page/lib/theme/theme.ts';
import { readyToDraw } from '#page/i18n/runtime.ts';
import { AUTH_REQUIRED_EVENT, _parseDeepLinkCredentials } from '#page/lib/api/link-credentials.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { isGuest } from '#page/lib/guest.ts';
import { rememberSetupCompleted } from '#page/lib/setup-progress.ts';
import { knock, type Answer } from './knock.ts';
import { provideMissingFunctions } from './missing-functions.ts';
import { PinGate } from './pin-gate.tsx';
import { provideWithheldFunctions } from './withheld-functions.ts';

/** A phone would draw the studio as wide as on a desk, and too small to read. The application's own window needs no such word. */
function fitPhone(): void {
  const viewport = document.createElement('meta');
  viewport.name = 'viewport';
  viewport.content = 'width=device-width';
  document.head.append(viewport);
}

/** Ends once the person may use the studio that another computer shares. */
export async function enterStudio(): Promise<void> {
  fitPhone();
  provideMissingFunctions();
  if (!isSecureContext) provideWithheldFunctions();
  const { pin, cleanUrl, scrubbed } = _parseDeepLinkCredentials(location.href);
  if (scrubbed) history.replaceState(history.state, '', cleanUrl);
  const answer = await knock(pin);
  if (answer !== 'welcome') await askForPin(pin || answer !== 'unknown' ? answer : undefined);
  // The computer's owner has been through it.
  if (isGuest()) rememberSetupCompleted();
  window.addEventListener(AUTH_REQUIRED_EVENT, () => void comeBack());
}

let asking = false;

/** The sharing was ended and began anew, with another PIN. The studio keeps what it shows. */
async function comeBack(): Promise<void> {
  if (asking) return;
  const studio = document.getElementById('root')!;
  studio.inert = true;
  await askForPin();
  studio.inert = false;
  await queryClient.invalidateQueries();
}

async function askForPin(first?: Exclude<Answer, 'welcome'>): Promise<void> {
  asking = true;
  await readyToDraw;
  const place = document.body.appendChild(document.createElement('div'));
  const root = createRoot(place);
  await new Promise<void>((resolve) => {
    root.render(<PinGate first={first} onWelcome={resolve} />);
  });
  root.unmount();
  place.remove();
  asking = false;
}
