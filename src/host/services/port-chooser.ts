import type { HostChannel } from '../line';
import { listSerialPorts, type ListedPort } from './serial-list';

/** The page's port requests: it gets the list, shows it to the user, and answers with the choice. */
export function createPortChooser(host: HostChannel<'host'>) {
  let waiting: { request: HostChannel<'portRequest'>; ports: ListedPort[] } | undefined;

  function finish(portId: string) {
    const port = waiting?.ports.find((entry) => entry.portId === portId);
    waiting?.request.post(['chosen', port ?? null]);
    waiting?.request.close();
    waiting = undefined;
  }

  return {
    async open(request: HostChannel<'portRequest'>) {
      finish(''); // a newer request takes the place of the one that waits
      const current = { request, ports: [] as ListedPort[] };
      waiting = current;
      current.ports = await listSerialPorts();
      host.post(['uart-list', current.ports]);
    },
    /** The empty text chooses no port. */
    select: finish,
  };
}
