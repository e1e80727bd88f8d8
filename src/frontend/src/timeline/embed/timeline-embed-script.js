// Draws the embedded timeline as SVG and lets the reader pan, zoom and open a card for an event.
// The events are read once from the JSON in the page, get a time and a stacking slot, and their
// range fixes the bounds. The view is the visible part of those bounds: gestures and buttons
// replace it, and draw rebuilds the whole drawing from it. While drawing, each visible event is
// given its place in pixels, which taps and keys later read to find and open it.
(() => {
  const DAY = 86400000;
  const YEAR = 365.25 * DAY;
  const LEAST_SPAN = 20 * DAY;
  /** How far from a dot, in pixels, a press still means it. */
  const REACH = 14;
  const MONTHS =
    'January February March April May June July August September October November December'.split(' ');

  const element = (id) => document.getElementById(id);
  const root = element('tl-root');
  const svg = element('tl-svg');
  const card = element('tl-card');

  const now = Date.now();
  // An event without a readable date has NaN as its time and is dropped here, before it could turn
  // the bounds into NaN.
  const events = (JSON.parse(element('tl-data').textContent).events || [])
    .map((event) => ({ ...event, time: timeOf(event) }))
    .filter((event) => !Number.isNaN(event.time));
  const deepest = stack(events);
  const bounds = findBounds();
  let view = bounds;

  // Puts an event in the middle of what its date covers: the year 1999 on 1 July, May 2020 on the
  // 15th, a day at noon, all in UTC. setUTCFullYear takes the year 19 as it is, where Date.UTC
  // would make it 1919.
  function timeOf({ eventDate, eventPrecision }) {
    const [year, month = 1, day = 1] = String(eventDate || 'none')
      .split('-')
      .map(Number);
    const time = new Date(0);
    if (eventPrecision === 'year') return time.setUTCFullYear(year, 6, 1);
    if (eventPrecision === 'month') return time.setUTCFullYear(year, month - 1, 15);
    time.setUTCHours(12);
    return time.setUTCFullYear(year, month - 1, day);
  }

  // Events with the same date and precision would cover each other, so each gets the next slot:
  // three in 2020-05 get 0, 1 and 2, and the answer is 3. Without events it is 1.
  function stack(list) {
    const sizes = new Map();
    for (const event of list) {
      const key = `${event.eventDate}|${event.eventPrecision}`;
      event.slot = sizes.get(key) || 0;
      sizes.set(key, event.slot + 1);
    }
    return Math.max(1, ...sizes.values());
  }

  // The range that can be seen at all, padded on both sides. A single event gets 120 days each
  // way, 240 in all, which the least span widens to a year with the event in the middle. Without
  // events it covers the last ten years and their padding.
  function findBounds() {
    const times = events.map(({ time }) => time).sort((a, b) => a - b);
    const earliest = times.length ? times[0] : now - 10 * YEAR;
    const latest = times.length ? times[times.length - 1] : now;
    const padding = Math.max(0.06 * (latest - earliest), 120 * DAY);
    const half = Math.max(latest - earliest + 2 * padding, YEAR) / 2;
    const middle = (earliest + latest) / 2;
    return { start: middle - half, end: middle + half };
  }

  // Moves a range back into the bounds without changing its length: within 0 to 100, the range 90
  // to 110 becomes 80 to 100. One that is as long as the bounds or longer becomes the bounds.
  function keepInside({ start, end }) {
    const span = end - start;
    if (span >= bounds.end - bounds.start) return bounds;
    const from = Math.min(Math.max(start, bounds.start), bounds.end - span);
    return { start: from, end: from + span };
  }

  function measure() {
    const width = root.clientWidth || 600;
    const height = root.clientHeight || 320;
    const axis = height * 0.7;
    const room = height - axis - 24;
    let firstGap = 30;
    let dotGap = 16;
    // Deep stacks are pressed together to fit below the axis. At a height of 360 the room is 84
    // pixels; eight events would need 30 + 6 * 16 = 126, so the gap shrinks to 54 / 6 = 9. It
    // stops at 7, so a very deep stack can still run over.
    if (deepest > 1 && firstGap + (deepest - 2) * dotGap > room) {
      dotGap = Math.max(7, (room - firstGap) / Math.max(1, deepest - 2));
      if (firstGap > room) firstGap = Math.max(12, room / 2);
    }
    const hitRadius = deepest > 1 ? Math.min(Math.max(Math.floor(dotGap / 2), 7), 12) : 12;
    const toX = (time) => ((time - view.start) / (view.end - view.start)) * width;
    return { width, height, axis, firstGap, dotGap, hitRadius, toX };
  }

  function draw() {
    const { width, height, axis, firstGap, dotGap, hitRadius, toX } = measure();
    const isNear = (x, margin) => x >= -margin && x <= width + margin;
    const line = (x1, y1, x2, y2, style) =>
      `<line x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}" style="${style}"/>`;
    const label = (x, y, text, color) =>
      `<text x="${x}" y="${y}" text-anchor="middle" style="fill:var(${color})">${text}</text>`;

    const parts = [
      '<defs><filter id="glow" x="-75%" y="-75%" width="250%" height="250%">',
      '<feGaussianBlur stdDeviation="3" result="blur"/>',
      '<feMerge><feMergeNode in="blur"/><feMergeNode in="SourceGraphic"/></feMerge></filter></defs>',
      line(0, axis, width, axis, 'stroke:var(--tl-axis)'),
    ];

    const years = (view.end - view.start) / YEAR;
    // Fewer labels for longer ranges: 30 visible years get one every five years.
    const step = years > 120 ? 25 : years > 60 ? 10 : years > 24 ? 5 : years > 8 ? 2 : 1;
    // Rounded down to a multiple of the step, 1987 to 1985 for a step of 5, so that the labels
    // stay on the same years while the view moves.
    const firstYear = Math.floor(new Date(view.start).getUTCFullYear() / step) * step;
    const lastYear = new Date(view.end).getUTCFullYear() + step;
    for (let year = firstYear; year <= lastYear; year += step) {
      const x = toX(new Date(0).setUTCFullYear(year));
      if (!isNear(x, 30)) continue;
      parts.push(
        line(x, axis - 8, x, axis, 'stroke:var(--tl-tick)'),
        label(x, axis - 12, year, '--tl-label'),
      );
    }

    const nowX = toX(now);
    if (isNear(nowX, 5)) {
      const style = 'stroke:var(--tl-now);stroke-dasharray:3 3';
      parts.push(line(nowX, axis - 34, nowX, axis + 34, style), label(nowX, axis - 42, 'now', '--tl-now'));
    }

    events.forEach((event, index) => {
      const x = toX(event.time);
      // Forgets the place from the last drawing, so that an event out of view cannot be hit.
      event.place = null;
      if (!isNear(x, 20)) return;
      // The first of a stack sits on the axis, the others hang below it.
      const y = event.slot === 0 ? axis : axis + firstGap + (event.slot - 1) * dotGap;
      event.place = { x, y };
      if (event.slot > 0) parts.push(line(x, axis, x, y - 5, 'stroke:var(--tl-dot);opacity:0.3'));
      const color = event.color ? escapeAttribute(event.color) : 'var(--tl-dot)';
      parts.push(
        `<circle class="tl-dot" cx="${x}" cy="${y}" r="5" fill="${color}" filter="url(#glow)"/>`,
        `<circle class="tl-hit" cx="${x}" cy="${y}" r="${hitRadius}" fill="transparent" data-idx="${index}"` +
          ` tabindex="0" role="button"><title>${escapeText(`${event.content}, ${formatDate(event)}`)}</title></circle>`,
      );
    });

    svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
    svg.innerHTML = parts.join('');
  }

  function escapeText(text) {
    // The ampersand goes first, or those of the other two escapes would be escaped again.
    return String(text).replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;');
  }

  function escapeAttribute(text) {
    return escapeText(text).replace(/"/g, '&quot;');
  }

  function formatDate({ eventDate, eventPrecision }) {
    const [paddedYear, month, day] = eventDate.split('-');
    const year = Number(paddedYear);
    const name = MONTHS[Number(month) - 1] || month;
    if (eventPrecision === 'year') return String(year);
    return eventPrecision === 'month' ? `${name} ${year}` : `${name} ${Number(day)}, ${year}`;
  }

  function openCard(event, pointerX) {
    const { width, axis } = measure();
    const link = event.referenceUrl;
    card.innerHTML =
      '<button type="button" class="tl-close" aria-label="Close">\u00d7</button>' +
      `<div class="tl-date">${escapeText(formatDate(event))}</div>` +
      `<div class="tl-content">${escapeText(event.content)}</div>` +
      (link
        ? `<a class="tl-ref" href="${escapeAttribute(link)}" target="_blank" rel="noopener noreferrer">` +
          `${escapeText(new URL(link).hostname.replace(/^www\./, ''))} \u2197</a>`
        : '');
    const cardWidth = Math.min(300, width - 24);
    // Centres the card on the pointer but keeps 12 pixels to the edges. With a width of 600 and a
    // card of 300, a tap at 50 gives 12 and one at 580 gives 288.
    const left = Math.max(12, Math.min(pointerX - cardWidth / 2, width - cardWidth - 12));
    card.querySelector('.tl-content').style.maxHeight = `${Math.max(48, axis - 120)}px`;
    Object.assign(card.style, { display: 'block', width: `${cardWidth}px`, left: `${left}px` });
    // The height can be measured only now: a hidden card has none, and its width decides how the
    // text wraps.
    card.style.top = `${Math.max(8, axis - card.offsetHeight - 34)}px`;
    card.querySelector('.tl-close').addEventListener('click', (click) => {
      click.stopPropagation();
      closeCard();
    });
  }

  function closeCard() {
    card.style.display = 'none';
  }

  /** Dots may lie closer together than a finger is wide. */
  function nearestEvent(x, y) {
    const distance = ({ place }) => (place ? Math.hypot(place.x - x, place.y - y) : Infinity);
    // Starts from an object without a place, which is infinitely far away, so that no events or
    // none in view ends in null. Of two equally near events the earlier in the list wins.
    const nearest = events.reduce((best, event) => (distance(event) < distance(best) ? event : best), {});
    return distance(nearest) <= REACH ? nearest : null;
  }

  let gesture = null;
  let frame = 0;

  svg.addEventListener('pointerdown', (event) => {
    // Keeps the view from the start of the gesture. Each move is reckoned from it with the whole
    // travel, so nothing adds up from move to move.
    gesture = { x: event.clientX, view, isDrag: false };
    svg.classList.add('dragging');
    try {
      svg.setPointerCapture(event.pointerId);
    } catch {
      // The gesture then ends where the pointer leaves the drawing.
    }
  });

  svg.addEventListener('pointermove', (event) => {
    if (!gesture) return;
    const travel = event.clientX - gesture.x;
    // Stays true until the gesture ends, so a drag that returns to its start does not count as a
    // tap.
    if (Math.abs(travel) > 4) gesture.isDrag = true;
    const { start, end } = gesture.view;
    // Pixels become time: with ten years across 600 pixels, 60 pixels to the right show one year
    // earlier.
    const shift = (travel / measure().width) * (end - start);
    view = keepInside({ start: start - shift, end: end - shift });
    // Several moves before the next frame lead to one drawing.
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(draw);
  });

  svg.addEventListener('pointerup', (event) => {
    // Has to be read before endGesture clears the gesture.
    const wasTap = gesture && !gesture.isDrag;
    endGesture();
    if (!wasTap) return;
    const { left, top } = root.getBoundingClientRect();
    const [x, y] = [event.clientX - left, event.clientY - top];
    const hit = nearestEvent(x, y);
    if (hit) openCard(hit, x);
    else closeCard();
  });
  svg.addEventListener('pointercancel', endGesture);

  window.addEventListener('keydown', (event) => {
    // Only hit circles carry an index, and they are drawn only for events with a place, so the
    // place can be read below.
    const chosen = events[event.target.dataset.idx];
    if (event.key === 'Escape') closeCard();
    else if (chosen && (event.key === 'Enter' || event.key === ' ')) openCard(chosen, chosen.place.x);
    else return;
    event.preventDefault();
  });

  function endGesture() {
    gesture = null;
    svg.classList.remove('dragging');
  }

  function zoom(factor) {
    const middle = (view.start + view.end) / 2;
    const wanted = (view.end - view.start) * factor;
    // A factor below 1 zooms in: 0.6 makes six years of ten. The span stays between 20 days and
    // the bounds, and keepInside then moves it if it reaches over an edge.
    const half = Math.min(Math.max(wanted, LEAST_SPAN), bounds.end - bounds.start) / 2;
    view = keepInside({ start: middle - half, end: middle + half });
    draw();
  }

  element('tl-zin').addEventListener('click', () => zoom(0.6));
  element('tl-zout').addEventListener('click', () => zoom(1.7));
  element('tl-fit').addEventListener('click', () => {
    view = bounds;
    draw();
  });

  let resizing;
  window.addEventListener('resize', () => {
    // Draws once the size has been still for 80 milliseconds.
    clearTimeout(resizing);
    resizing = setTimeout(draw, 80);
  });

  if (events.length === 0) element('tl-empty').style.display = 'flex';
  draw();
})();
