/*
 * Each login request opens its own channel and settles with the first thing that arrives, a reply
 * or the channel's end.
 */
import type { StoredLogin, LoginBridge } from '../bridge-types';
import type { Channels, ChannelMultiplexer } from '../channel-multiplexer';

export function createLoginBridge(multiplexer: ChannelMultiplexer): LoginBridge {
  const ask = (request: Channels['login']['fromPage']) =>
    new Promise<StoredLogin>((resolve, reject) => {
      const channel = multiplexer.open('login');
      channel.onMessage = ([, stored]) => resolve(stored);
      // After a reply, this rejection has no effect, because the promise is already resolved.
      channel.onClose = (error) => reject(error ?? new Error('The login could not be kept'));
      channel.post(request);
    });
  return {
    read: () => ask(['read']),
    write: (login) => ask(['write', login]),
    forget: async () => void (await ask(['forget'])),
  };
}
