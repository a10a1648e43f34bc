/** There is no canvas in unit tests. Stories look at the charts. */
export const createChart = () => ({ on() {}, setOption() {}, clear() {}, resize() {}, dispose() {} })
