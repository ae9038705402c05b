/*
 * Builds TCP and UDP sockets with events on top of the multiplexer's channels. A TCP socket opens
 * its channel when it is created and sends data, end and close through a gate, which pause and
 * resume control. A UDP socket opens a new channel for each connect and has no gate. In both,
 * received bytes are reported as taken just before the listeners get them.
 */
import type { SocketBridge, TcpSocket, TcpSocketEvents, UdpSocket, UdpSocketEvents } from '../bridge-types';
import type { ChannelMultiplexer, PageChannel } from '../channel-multiplexer';
import { Emitter } from './emitter';
import { EventGate } from './event-gate';

export function createSocketBridge(multiplexer: ChannelMultiplexer): SocketBridge {
  return {
    tcpSocket: { getSocket: () => createTcpSocket(multiplexer) },
    udpSocket: { getSocket: () => createUdpSocket(multiplexer) },
  };
}

function createTcpSocket(multiplexer: ChannelMultiplexer): TcpSocket {
  const events = new Emitter<TcpSocketEvents>();
  const gate = new EventGate();
  const channel = multiplexer.open('tcp');
  let connected: (() => void) | undefined;
  // Both destroy() and the closing of the channel lead to end(). This flag keeps the 'close' event
  // from being sent twice.
  let isOver = false;

  function end() {
    if (isOver) return;
    isOver = true;
    events.emit('close');
  }

  channel.onMessage = ([name]) => {
    if (name === 'connect') connected?.();
    else gate.pass(() => events.emit('end'));
  };
  const receive = (bytes: Uint8Array, taken: () => void) => {
    // Called only when the data goes to the listeners, so bytes that arrive during a pause are not
    // reported as taken until they are passed on.
    taken();
    events.emit('data', bytes);
  };
  channel.onData = (bytes, taken) => {
    if (gate.isOpen) receive(bytes, taken);
    else gate.pass(() => receive(bytes, taken));
  };
  // The error and the close take the same way through the gate as the data, and the error comes
  // first.
  channel.onClose = (error) =>
    gate.pass(() => {
      if (error) events.emit('error', error);
      end();
    });

  return {
    on: events.on,
    off: events.off,
    connect(port, host, completion) {
      connected = completion;
      channel.post(['connect', port, host]);
    },
    write: (bytes, completion) => channel.write(bytes, completion),
    setKeepAlive: (flag) => channel.post(['setKeepAlive', flag]),
    pause: () => gate.shut(),
    resume: () => gate.open(),
    destroy() {
      gate.clear();
      channel.close();
      // Delayed, so that the 'close' event comes after destroy() has returned and doesn't
      // interrupt its caller.
      setTimeout(end);
    },
  };
}

function createUdpSocket(multiplexer: ChannelMultiplexer): UdpSocket {
  const events = new Emitter<UdpSocketEvents>();
  let channel: PageChannel<'udp'> | undefined;

  return {
    on: events.on,
    off: events.off,
    connect(port, host, completion) {
      channel?.close();
      const opened = multiplexer.open('udp');
      opened.pieceBytes = Infinity; // a datagram must not be split
      channel = opened;
      // A connected socket receives data only from its peer.
      let peer = { address: host, port };
      // Messages that arrive before the host's answer carry the requested host and port as their
      // sender, later ones the address from the answer.
      opened.onMessage = ([, address]) => {
        peer = address;
        completion?.();
      };
      opened.onData = (bytes, taken) => {
        taken();
        events.emit('message', bytes, peer);
      };
      opened.onClose = (error) => {
        if (error) events.emit('error', error);
        events.emit('close');
      };
      opened.post(['connect', port, host]);
    },
    // Before connect() and after disconnect(), the bytes are dropped, and only the completion
    // function, if there is one, learns of it.
    send(bytes, completion) {
      if (channel) channel.write(bytes, completion);
      else completion?.(new Error('The socket has no peer'));
    },
    disconnect() {
      channel?.close();
      channel = undefined;
    },
  };
}
