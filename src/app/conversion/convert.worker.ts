import { convert } from '../../conversion';
import { serveWorker } from '../../core/workers';

serveWorker(convert);
