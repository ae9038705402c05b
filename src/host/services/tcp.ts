/*
 * Joins one channel to one TCP socket: bytes pass both ways, socket events become messages, and
 * the end of either side ends the other. A full channel pauses the socket until the channel
 * drains.
 */
import { Socket } from 'node:net';
import type { HostChannel } from '../channel-multiplexer';

export function serveTcpSocket(channel: HostChannel<'tcp'>): void {
  const socket = new Socket();
  socket.setNoDelay(true); // commands are short, and each waits for its reply

  socket.on('connect', () => channel.post(['connect']));
  socket.on('data', (chunk) => {
    channel.send(chunk);
    if (channel.isFull) socket.pause();
  });
  socket.on('end', () => channel.post(['end']));
  // Node emits "close" after "error", so the reason is kept until then. After a normal end it is
  // still undefined.
  let failure: Error | undefined;
  socket.on('error', (error) => (failure = error));
  socket.on('close', () => channel.close(failure));

  channel.onDrain = () => socket.resume();
  channel.onData = (bytes, taken) => socket.write(bytes, (error) => !error && taken());
  channel.onClose = () => socket.destroy();
  channel.onMessage = ([name, ...values]) => {
    if (name === 'setKeepAlive') socket.setKeepAlive(values[0] as boolean);
    else connect(values[0] as number, values[1] as string);
  };

  function connect(port: number, host: string) {
    try {
      socket.connect({ port, host });
    } catch (error) {
      // Destroying the socket with the error sends it through the same "error" and "close"
      // handlers as a failed connection.
      socket.destroy(error as Error); // a port number out of range
    }
  }
}
