// Sends this process SIGTERM once its parent is gone. A parent that was killed (kill -9, or npm's shell when npm
// ends) passes on no signal, and an orphaned development server would keep its port.
const parent = process.ppid;
setInterval(() => process.ppid !== parent && process.kill(process.pid, 'SIGTERM'), 1000).unref();
