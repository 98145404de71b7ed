/** What LM Studio's client looks for in Node.js, and does not find in a page. */
export default { env: {}, browser: true }
