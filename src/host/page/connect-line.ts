import { Line, refusedCode } from '../line';
import type { TabKey } from './tab-key';

/** Messages are queued until the connection is open. A browser tab must send its key first. */
export function connectLine(address: string, tabKey?: TabKey): Line {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  const unsent: Parameters<WebSocket['send']>[0][] = tabKey ? [tabKey.take()] : [];
  const breakLine = () => line.break(new Error('The connection to the host process is closed'));
  const line = new Line((message) => {
    if (socket.readyState === WebSocket.CONNECTING) unsent.push(message);
    else if (socket.readyState === WebSocket.OPEN) socket.send(message);
    else setTimeout(breakLine); // reports the lost connection to a channel that was opened too late
  });
  const receive = ({ data }: MessageEvent<string | ArrayBuffer>) =>
    line.receive(typeof data === 'string' ? data : new Uint8Array(data));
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
    else breakLine();
  };
  return line;
}
