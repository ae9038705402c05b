// The bridge script. It runs before the page's own code, and adds the host's services to the global scope.

import type {
  EventBridge,
  HostFacts,
  HostMessages,
  OsDescription,
  WindowAction,
  WindowBridge,
} from '../bridge-types';
import { isOutsideAddress } from '../addresses';
import { connectToHost } from './connect-to-host';
import { createDevSerialPortBridge } from './dev-serial-port';
import { Emitter } from './emitter';
import { endPage } from './host-end';
import { createLoginBridge } from './login';
import { keepPageInPlace } from './navigation';
import { createSerialService } from './serial';
import { createSocketBridge } from './sockets';
import { tabKey } from './tab-key';
import { fitWindow } from './window-size';

/**
 * document.currentScript is set only while the script itself first runs, so the data must be read
 * here and not in a callback. The server puts it into the script element's data-host attribute as
 * JSON.
 */
const { facts, os, isTab } = JSON.parse(document.currentScript!.dataset.host!) as {
  facts: HostFacts;
  os: OsDescription;
  isTab: boolean;
};
const multiplexer = connectToHost(`ws://${location.host}/bridge`, isTab ? tabKey : undefined);
const host = multiplexer.open('host');

const messages = new Emitter<{
  [Channel in keyof HostMessages]: [{ channel: Channel }, ...HostMessages[Channel]];
}>();
// Anything other than 'reload' is passed on as a 'uart-list' message, so a new kind of host
// message needs its own branch here.
host.onMessage = (message) => {
  if (message[0] === 'reload') location.reload();
  else messages.emit('uart-list', { channel: 'uart-list' }, message[1]);
};
host.onClose = () =>
  void endPage(() => {
    // Listeners of 'host-ended' receive a function that takes a promise. The collected promises go
    // back to endPage; without a listener, the array stays empty.
    const work: Promise<string | undefined>[] = [];
    messages.emit('host-ended', { channel: 'host-ended' }, (files) => work.push(files));
    return work;
  });

const eventBridge: EventBridge = {
  on(channel, listener) {
    messages.on(channel, listener);
    return () => messages.off(channel, listener);
  },
  send: (...message) => host.post(message),
};

/**
 * The result true says only that the request was handed to send, not that the host has carried it
 * out.
 */
function requestWindowAction(action: WindowAction) {
  return () => {
    eventBridge.send('windowActions', action);
    return true;
  };
}

/**
 * Returns false and posts nothing if the host channel is closed or the address is not an outside
 * one.
 */
function openURL(address: string): boolean {
  console.log(`openURL: ${address}`);
  if (host.isClosed || !isOutsideAddress(address)) return false;
  host.post(['openURL', address]);
  return true;
}

const hostWindow: WindowBridge = {
  minimize: requestWindowAction('minimize'),
  maximize: requestWindowAction('maximize'),
  fullscreen: requestWindowAction('fullscreen'),
  toggle: requestWindowAction('toggle'),
  prepareClose: requestWindowAction('prepareClose'),
  close: requestWindowAction('close'),
  reload: requestWindowAction('reload'),
};

Object.assign(globalThis, {
  hostFacts: facts,
  hostWindow,
  windowBridge: hostWindow,
  urlBridge: { openURL },
  socketBridge: createSocketBridge(multiplexer),
  osBridge: { getOs: () => Promise.resolve(os) },
  loginBridge: createLoginBridge(multiplexer),
  eventBridge,
  devSerialPortBridge: createDevSerialPortBridge(multiplexer),
});
// A plain assignment would fail in a browser with its own serial property, which has a getter but
// no setter. An own property of navigator hides that one.
Object.defineProperty(navigator, 'serial', { value: createSerialService(multiplexer) });
keepPageInPlace(openURL);
if (facts.hasOwnWindow) fitWindow();
