/*
 * Starts local services in place of the public ones, says on the console where each answers, and
 * returns the environment variables that lead the application to them. Nothing is closed here, so
 * they last as long as the process. The cloud has a fixed port from the configuration, and that is
 * how a second application notices the first; the telephone network and the speech service get
 * free ports.
 */
import { ACCOUNT_CONFIG } from '#main/account/account-config.ts';
import { USUAL_SCRIPT } from '#speech/control/phone-script.ts';
import { freePort } from '../free-port.ts';
import { Hub } from '../hub.ts';
import { CLIENT_ID, Cloud } from './cloud.ts';
import { createSyncStore, syncRoutes } from './cloud-sync.ts';
import { sayIntoPhone } from './say-into-phone.ts';
import { TelephoneNetwork } from './telephony.ts';
import { startTracker } from './tracker.ts';
import { startUsageCollector } from './usage-collector.ts';
import { speechControl } from '../speech-control.ts';

/**
 * Starts everything outside for a person who wants to look, and gives the environment for the application. A second
 * application shares what the first one runs with, as another computer of the same person.
 */
export async function prepareOutside(): Promise<Record<string, string>> {
  const { dashboard } = ACCOUNT_CONFIG.environments.local;
  const routes = [syncRoutes(createSyncStore())];
  try {
    await Cloud.start({ port: Number(new URL(dashboard).port), routes });
    console.log(`The cloud for accounts answers at ${dashboard}, for as long as this application runs.`);
  } catch (error) {
    // Only a taken port means that a cloud is there to share. Any other failure ends the
    // preparation.
    if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
    console.log(`Another application runs with the cloud at ${dashboard}: this one is a second computer beside it.`);
  }
  const { repository } = await startTracker();
  console.log(`Reports of bugs open at ${repository.home}.`);
  // Chosen ahead of time, because the takes below and the application's `KESTRANE_PORT` must name
  // the same port.
  const port = await freePort();
  let lines: Promise<Int16Array[]> | undefined;
  // The takes need the running speech service, so they are made when somebody first picks up, not
  // now. The promise itself is kept, so calls that overlap share one set of takes, and later calls
  // reuse it.
  const says = () =>
    (lines ??= Promise.all(USUAL_SCRIPT.says.map((line) => sayIntoPhone(`http://127.0.0.1:${port}`, line))));
  const network = await TelephoneNetwork.start({ gateway: await freePort(), says, hears: USUAL_SCRIPT.hears });
  console.log(`The telephone network has an account for you, and people to phone, at ${network.url}.`);
  const hub = await Hub.open();
  hub.seconds = 10;
  console.log(`Models come from ${hub.url}. They are small, and know four tones by their names.`);
  const usageCollector = await startUsageCollector((event) => console.log('Usage:', JSON.stringify(event)));
  // `Tips` becomes the path `/tips` at the tracker, which answers with a page of that title.
  const place = (name: string) => ({ name, url: `${repository.home}/${name.toLowerCase()}` });
  const donations = { sponsorship: place('Sponsorship'), tips: place('Tips'), payment: place('Payment') };
  const containerImages = { dockerHub: 'images.example/ondrelle', github: 'registry.example/ondrelle' };
  return {
    ...network.env,
    // The agent keeps to a script while no language model is connected, as whoever is phoned does.
    KESTRANE_SPEECH_CONTROL: speechControl({ phone: { throughProvider: true } }),
    ONDRELLE_OUTSIDE_ADDRESSES: JSON.stringify({ repository, donations, usageCollector, containerImages }),
    HF_ENDPOINT: hub.url,
    ONDRELLE_CLOUD_ENV: 'local',
    ONDRELLE_CLOUD_CLIENT_ID: CLIENT_ID,
    KESTRANE_PORT: String(port),
  };
}
