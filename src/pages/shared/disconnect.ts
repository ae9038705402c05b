import { endLink, lostWithLink } from '../../app';
import { confirm } from './confirm';

/** Disconnects from the instrument, or gives up a connect. Asks first if work would end with the link. */
export async function disconnect(): Promise<void> {
  const losses = lostWithLink();
  const isAgreed =
    losses.length === 0 ||
    (await confirm({
      title: 'Disconnect',
      message: [...losses, 'Do you want to disconnect?'].join(' '),
      confirmLabel: 'Disconnect',
    }));
  if (isAgreed) await endLink();
}
