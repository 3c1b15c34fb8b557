/*
 * Brings the service up on the loopback address and sets up how it ends. The data folder is held
 * before the service is built, and routes and sockets are attached before the port opens. Clearing
 * up, telephony and batch work begin once the port is bound. A start that cannot open the folder
 * or bind the port ends the process with an exit code the application can read, while several
 * lesser failures are only written to the journal. Signals and the end of standard input lead to
 * the same `stop`.
 */
import { fstatSync } from 'node:fs';
import type { Server } from 'node:http';
import { setTimeout as wait } from 'node:timers/promises';
import * as descriptionRoutes from '#shared/wire/routes/api-description.ts';
import { FOLDER_SHARED, FOLDER_TAKEN } from '#node/files/folder-holder.ts';
import * as socketRows from '#shared/wire/routes/sockets.ts';
import { allRoutes } from './routes.ts';
import { control } from './routes/control.ts';
import { countBreakdown, workOnBatch } from './batch/queue.ts';
import { takeBackHalfImports } from './bundles/half-import.ts';
import { closeCalls, openCalls } from './calls/open-calls.ts';
import { agentAnswers } from './calls/readiness.ts';
import { mayTalk } from './http/access.ts';
import { describeApi } from './http/openapi.ts';
import { serve } from './http/serve.ts';
import { createApi } from './http/server.ts';
import { attachSockets, holdTalks } from './http/sockets.ts';
import { MODELS } from './models/catalogue.ts';
import { createService, type Programs, type Service } from './service.ts';
import { forLog } from './refusal.ts';
import { becomeUsual, inLanguageOf, plainWords, readEveryLanguage } from './texts.ts';
import { VERSION } from './version.ts';
import { readSettings } from './settings.ts';
import { createGuestServer } from './sharing/guest-server.ts';
import { prepareDictation } from './studio/live-ear.ts';
import { speakForPhone } from './studio/phone-sound.ts';
import { backUpLists } from './state/backup.ts';
import { clearOldGrants } from './state/grants.ts';
import { HeldElsewhere } from './state/hold-among-computers.ts';
import { HeldHere, holdFolder } from './state/hold-folder.ts';
import { dictate } from './sockets/dictate.ts';
import { events } from './sockets/events.ts';
import { preview } from './sockets/preview.ts';

/** What the application reads as "the port is taken". */
const PORT_TAKEN = 78;
/** Not while the application itself is still starting. */
const WARM_UP_MS = 3000;
/** Phones are hung up meanwhile. After two seconds the application ends the service by force. */
const LAST_MOMENT_MS = 1800;
/**
 * Loopback: other computers do not reach this port directly.
 */
const HOST = '127.0.0.1';

export async function start(env: NodeJS.ProcessEnv, programs: Programs) {
  const service = await open(env, programs);
  // Calls and books go on when a failure has been forgotten about. Under test it ends the service, so that it is found.
  if (!service.controlled)
    process.on('unhandledRejection', (error) => {
      service.journal.write(`A failure that nobody has waited for: ${forLog(error)}`);
    });
  await inLanguageOf(service.preferences.choices.language, service.conditions.texts, becomeUsual);
  // Runs beside the copying of the lists and the providing of the models; it is awaited just
  // before the calls are opened.
  const secretsOpen = service.secrets.open().then(service.environment.moveFromSecrets);
  await backUpLists(service.settings.dataDir).catch((error: Error) => {
    // On a full disk there is still everything to hear.
    service.journal.write(`The lists could not be copied before their first change: ${error.message}`);
  });
  const routes = [...allRoutes, ...(service.controlled ? [control] : [])].flat();
  // `read` looks at `routes` when it is called, not here, so a description made after this push
  // covers its own routes too.
  routes.push(...serve(descriptionRoutes, { read: () => describeApi(routes, VERSION) }));
  const server = createApi(service, routes);
  const talks = holdTalks(socketRows, { changes: events, speech: preview, dictation: dictate });
  const sockets = attachSockets(server, service, talks, (request, path, query) =>
    mayTalk(service, request, path, query),
  );
  service.sharing.serve = (pageFolder, guests) => createGuestServer(service, routes, talks, pageFolder, guests);

  // Both steps are needed: `closeAllConnections` leaves out connections that were upgraded to
  // WebSockets.
  service.cutConnections = () => {
    for (const socket of sockets.clients) socket.terminate();
    server.closeAllConnections();
  };

  // Two ways lead out, and the first one wins: if the calls are closed after 400 ms the process
  // exits then, otherwise the timer ends it after 1800 ms.
  const stop = () => {
    service.ending = true;
    service.lastRun.end();
    service.scratch.clear();
    server.close();
    void service.sharing.disable();
    void service.tailnet.disable();
    service.cutConnections();
    setTimeout(() => process.exit(0), LAST_MOMENT_MS);
    // `allSettled` waits for both even if one fails, and the exit code stays 0.
    void Promise.allSettled([closeCalls(service), service.telephony.stop()]).then(() => process.exit(0));
  };
  // Registered before the waits below, so that an end asked for while models are still being
  // provided is heeded.
  process.on('SIGTERM', stop);
  process.on('SIGINT', stop);
  endWithStandardInput(stop);

  const { startDelayMs, startOutput, startExit } = service.conditions;
  for (const line of startOutput) console.error(line);
  if (startDelayMs > 0) await wait(startDelayMs);
  // Compared with undefined, because 0 is an exit code too and must end the start.
  if (startExit !== undefined) process.exit(startExit);
  if (!service.conditions.withoutModels)
    await service.shelf.provide().catch((error: Error) => {
      // They can be downloaded later; all the rest works without.
      service.journal.write(`The models that come with the service are missing: ${error.message}`);
    });
  await secretsOpen;
  await openCalls(service);
  // When binding fails the process exits inside `listen`, so nothing below runs without the port.
  const port = await listen(server, service.settings.port);
  setTimeout(() => void warmUp(service), WARM_UP_MS).unref();
  service.scratch.clear();
  void service.halfHeard.removeOld().catch(() => {});
  void takeBackHalfImports(service);
  service.shelf.clearStrays(MODELS.map(({ repo_id }) => repo_id));
  void clearOldGrants(service.settings.dataDir).catch(() => {});
  service.lastRun.begin();
  service.sync.start();
  void service.telephony.start(
    (wish, signal, hear) => {
      // Callers are greeted also when the voice for it is gone.
      const voice_id = service.voices.find(wish.voice_id)?.id ?? '';
      return speakForPhone(service, { ...wish, voice_id }, signal, hear);
    },
    () => !agentAnswers(service),
  );
  // Awaited before the queue moves, so that the count is settled before any film is tried again.
  // If it fails, the queue starts all the same.
  await countBreakdown(service).catch((error: Error) => {
    service.journal.write(`How often a film broke the service down is not written: ${error.message}`);
  });
  workOnBatch(service);
  service.journal.write(`Listening on port ${port}`);
  console.log(`The speech service listens on http://${HOST}:${port} and keeps its data in ${service.settings.dataDir}`);
}

/** One after the other: the studio may be busy already. */
async function warmUp(service: Service) {
  await readEveryLanguage();
  // Goes to the one thread that also speaks, so a take asked for meanwhile waits behind it. A
  // failure here is dropped, and dictation is prepared regardless.
  await service.workshop.run('warm', undefined).catch(() => {});
  prepareDictation(service);
}

/** The application quotes this line when the service cannot start. */
async function open(env: NodeJS.ProcessEnv, programs: Programs): Promise<Service> {
  try {
    const settings = readSettings(env);
    // Held before `createService`, so that no second process works on the same lists. The callback
    // may come long after the start; it exits at once without `stop`, since the folder may belong
    // to somebody else by then.
    await holdFolder(settings.dataDir, () => {
      console.error(`${settings.dataDir} is not the folder any more that was opened.`);
      process.exit(FOLDER_TAKEN);
    });
    return createService(settings, programs);
  } catch (error) {
    console.error(`FATAL: backend startup failed during 'opening the data folder': ${plainWords(error)}`);
    // Three outcomes for the application: held on this computer, held by another computer, and 1
    // for everything else, such as settings that cannot be read.
    process.exit(error instanceof HeldHere ? FOLDER_SHARED : error instanceof HeldElsewhere ? FOLDER_TAKEN : 1);
  }
}

/** The application holds the other end of the pipe: when it is gone, so is the service. A terminal does not count. */
function endWithStandardInput(stop: () => void) {
  // `resume` is needed: a stream that nobody reads never reports its end. What arrives is thrown
  // away.
  if (isPipe()) process.stdin.on('end', stop).on('error', stop).resume();
}

function isPipe() {
  try {
    const input = fstatSync(0);
    // Node may hand a child its pipes as sockets, so both kinds count. A terminal or an ordinary
    // file is neither.
    return input.isFIFO() || input.isSocket();
  } catch {
    // There is no standard input at all.
    return false;
  }
}

/**
 * Gives the port that was really bound. It never rejects: an error while binding ends the process.
 */
function listen(server: Server, port: number) {
  return new Promise<number>((resolve) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      // Node reports system errors as negative numbers: on Linux a taken port has errno -98, which
      // is printed as 98.
      console.error(
        `[Errno ${Math.abs(error.errno ?? 0)}] error while attempting to bind on address ('${HOST}', ${port}): ${error.message}`,
      );
      process.exit(error.code === 'EADDRINUSE' ? PORT_TAKEN : 1);
    });
    server.listen(port, HOST, () => {
      // With port 0 the system picks a free one, so the number is read back from the server.
      const address = server.address();
      resolve(typeof address === 'object' && address ? address.port : port);
    });
  });
}
