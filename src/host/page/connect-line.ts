import { Line } from '../line';

/** What is sent before the connection stands waits for it. */
export function connectLine(address: string): Line {
  const socket = new WebSocket(address);
  socket.binaryType = 'arraybuffer';
  const unsent: Parameters<WebSocket['send']>[0][] = [];
  const breakLine = () => line.break(new Error('The connection to the host process is closed'));
  const line = new Line((message) => {
    if (socket.readyState === WebSocket.CONNECTING) unsent.push(message);
    else if (socket.readyState === WebSocket.OPEN) socket.send(message);
    else setTimeout(breakLine); // for the channel that was opened too late
  });
  socket.onopen = () => {
    for (const message of unsent.splice(0)) socket.send(message);
  };
  socket.onmessage = ({ data }: MessageEvent<string | ArrayBuffer>) =>
    line.receive(typeof data === 'string' ? data : new Uint8Array(data));
  socket.onclose = breakLine;
  return line;
}
