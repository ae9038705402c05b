import { createSocket } from 'node:dgram';
import type { HostChannel } from '../channel-multiplexer';

export function serveUdpSocket(channel: HostChannel<'udp'>): void {
  const socket = createSocket('udp4');
  channel.pieceBytes = Infinity; // a datagram must not be split

  // As usual with UDP, a datagram is lost if nothing takes it in time.
  socket.on('message', (bytes) => !channel.isFull && channel.send(bytes));
  socket.on('connect', () => {
    const { address, port } = socket.remoteAddress();
    channel.post(['connect', { address, port }]);
  });
  socket.on('error', fail);

  channel.onClose = () => socket.close();
  channel.onData = (bytes, taken) => {
    try {
      socket.send(bytes, (error) => (error ? fail(error) : taken()));
    } catch (error) {
      fail(error as Error); // not connected, or not connected yet
    }
  };
  channel.onMessage = ([, port, host]) => {
    try {
      socket.connect(port, host);
    } catch (error) {
      fail(error as Error); // a port number out of range
    }
  };

  function fail(error: Error) {
    if (channel.isClosed) return;
    channel.close(error);
    socket.close();
  }
}
