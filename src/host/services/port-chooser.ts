import type { HostChannel } from '../line';
import { listSerialPorts, type ListedPort } from './serial-list';

/** The page's port requests: it gets the list, shows it to the user, and answers with the choice. */
export function createPortChooser(host: HostChannel<'host'>) {
  let waiting: HostChannel<'portRequest'> | undefined;
  /** The last list, since the choice may come while the next one is still being made. */
  let ports: ListedPort[] = [];

  function finish(portId: string) {
    waiting?.post(['chosen', ports.find((entry) => entry.portId === portId) ?? null]);
    waiting?.close();
    waiting = undefined;
  }

  return {
    async open(request: HostChannel<'portRequest'>) {
      finish(''); // a newer request takes the place of the one that waits
      waiting = request;
      ports = await listSerialPorts();
      host.post(['uart-list', ports]);
    },
    /** The empty text chooses no port. */
    select: finish,
  };
}
