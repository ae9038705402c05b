import { ChannelMultiplexer, refusedCode } from '../channel-multiplexer';
import type { TabKey } from './tab-key';

/** Messages are queued until the connection is open. A browser tab must send its key first. */
export function connectToHost(address: string, tabKey?: TabKey): ChannelMultiplexer {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  const unsent: Parameters<WebSocket['send']>[0][] = tabKey ? [tabKey.take()] : [];
  const disconnect = () => multiplexer.abort(new Error('The connection to the host process is closed'));
  const multiplexer = new ChannelMultiplexer((message) => {
    if (socket.readyState === WebSocket.CONNECTING) unsent.push(message);
    else if (socket.readyState === WebSocket.OPEN) socket.send(message);
    else setTimeout(disconnect); // reports the lost connection to a channel that was opened too late
  });
  const receive = ({ data }: MessageEvent<string | ArrayBuffer>) =>
    multiplexer.receive(typeof data === 'string' ? data : new Uint8Array(data));
  const receiveKey = ({ data }: MessageEvent<string>) => {
    tabKey!.keep(data);
    socket.onmessage = receive;
  };
  socket.onopen = () => {
    for (const message of unsent.splice(0)) socket.send(message);
  };
  socket.onmessage = tabKey ? receiveKey : receive;
  socket.onclose = ({ code }) => {
    if (tabKey && code === refusedCode) tabKey.showRefusal();
    else disconnect();
  };
  return multiplexer;
}
