// While working, the page's own origin passes /sandbox/… on to the running sandbox.
const target = process.env['SANDBOX_URL'];

export default target ? { '/sandbox': { target, ws: true } } : {};
