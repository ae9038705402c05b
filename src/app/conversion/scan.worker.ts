import { scan } from '../../conversion';
import { serveWorker } from '../../core/workers';

serveWorker(scan);
