/*
 * Makes the bridge over the page transport and exposes it as `ondrelle`.
 */
import { makeBridge } from './make-bridge.ts';

pageTransport.expose('ondrelle', makeBridge(pageTransport));
