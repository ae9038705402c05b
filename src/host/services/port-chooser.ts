import type { HostChannel } from '../channel-multiplexer';
import { listSerialPorts, type ListedPort } from './serial-list';

/**
 * Handles the page's port requests: the page receives the list of ports, shows it to the user, and returns
 * the choice.
 */
export function createPortChooser(host: HostChannel<'host'>) {
  let waiting: HostChannel<'portRequest'> | undefined;
  /** The last complete list. The user may choose from it while the next list is still being created. */
  let ports: ListedPort[] = [];

  function finish(portId: string) {
    waiting?.post(['chosen', ports.find((entry) => entry.portId === portId) ?? null]);
    waiting?.close();
    waiting = undefined;
  }

  return {
    async open(request: HostChannel<'portRequest'>) {
      finish(''); // a newer request replaces the one that is waiting
      waiting = request;
      ports = await listSerialPorts();
      host.post(['uart-list', ports]);
    },
    /** An empty text chooses no port. */
    select: finish,
  };
}
