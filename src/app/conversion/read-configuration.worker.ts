import { readConfiguration } from '../../conversion/page-side';
import { serveWorker } from '../../core/workers';

serveWorker(readConfiguration);
