/*
 * Gives the page a serial port over one channel of its own for each call: received bytes and
 * errors become events, and closing is requested by message.
 */
import type { DevSerialPortBridge, DevSerialPortEvents } from '../bridge-types';
import type { ChannelMultiplexer } from '../channel-multiplexer';
import { Emitter } from './emitter';

export function createDevSerialPortBridge(multiplexer: ChannelMultiplexer): DevSerialPortBridge {
  return {
    getSerialPort(path, baudRate) {
      console.log(`opening serial port ${path} at ${baudRate}`);
      const events = new Emitter<DevSerialPortEvents>();
      const channel = multiplexer.open('serial');
      channel.onData = (bytes, taken) => {
        // Confirms before the listeners run, so a slow or failing listener does not hold back the
        // confirmation.
        taken();
        events.emit('data', bytes);
      };
      channel.onClose = (error) => error && events.emit('error', error);
      channel.post(['open', path, { baudRate: Number(baudRate) }]);

      function reportClosed(error?: Error) {
        if (error) console.error(error);
        console.log('Serial port closed');
      }

      return {
        on: events.on,
        close() {
          if (channel.isClosed) {
            reportClosed();
            return;
          }
          // Replaced before the request goes out, so the end that follows is logged instead of
          // emitted as an error event.
          channel.onClose = reportClosed;
          channel.post(['close']);
        },
      };
    },
  };
}
