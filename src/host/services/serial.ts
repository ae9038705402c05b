import { existsSync } from 'node:fs';
import type { SerialPort } from 'serialport';
import type { SerialOptions } from '../bridge-types';
import type { HostChannel } from '../channel-multiplexer';

const watchIntervalMs = 500;

export function serveSerialPort(channel: HostChannel<'serial'>): void {
  let port: SerialPort | undefined;
  let isClosing = false;
  let isOverrun = false;

  channel.onMessage = ([name, ...values]) => {
    if (name === 'open') void open(values[0] as string, values[1] as SerialOptions);
    else close();
  };
  channel.onClose = close;
  channel.onData = (bytes, taken) => port?.write(bytes, (error) => !error && taken());

  async function open(path: string, options: SerialOptions) {
    try {
      const { SerialPort } = await import('serialport'); // a native module, loaded only when needed
      const { bufferSize, flowControl, ...settings } = options;
      if (bufferSize) channel.windowBytes = bufferSize;
      port = new SerialPort({ path, ...settings, rtscts: flowControl === 'hardware', autoOpen: false });
    } catch (error) {
      channel.close(error as Error); // an option that the port doesn't support
      return;
    }
    if (isClosing) return;
    port.on('data', receive);
    port.on('error', (error) => channel.close(error));
    port.on('close', (error: Error | null) => channel.close(error ?? undefined));
    port.open((error) => {
      if (error) channel.close(error);
      else if (isClosing) close();
      else {
        channel.post(['open']);
        watchDevice(path);
      }
    });
  }

  /** The library misses the loss of some devices, and then keeps reading without end. */
  function watchDevice(path: string) {
    if (process.platform === 'win32') return; // on Windows, ports are not files
    const timer = setInterval(() => {
      if (existsSync(path)) return;
      channel.close(new Error('The device has been lost'));
      close();
    }, watchIntervalMs);
    port!.on('close', () => clearInterval(timer));
  }

  /** A serial line can't be paused. Data that the page doesn't take in time is lost, and the page is notified. */
  function receive(chunk: Buffer) {
    if (!channel.isFull) {
      isOverrun = false;
      channel.send(chunk);
    } else if (!isOverrun) {
      isOverrun = true;
      channel.post(['overrun']);
    }
  }

  function close() {
    isClosing = true;
    if (port?.isOpen) port.close();
    else if (!port?.opening) channel.close();
  }
}
