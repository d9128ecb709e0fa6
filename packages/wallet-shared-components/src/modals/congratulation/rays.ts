interface Ray {
  /** Degrees, clockwise from the right. */
  readonly angle: number;
  readonly speed: number;
  /** Its length. */
  distance: number;
  /** Growing or shrinking. */
  direction: 1 | -1;
}

const width = 500;
const height = 300;
const shortest = 60;
const longest = 130;
const gold = '#cd9a59';

/** Draws a burst of golden rays that pulse in and out, until the returned function is called. */
export function animateRays(canvas: HTMLCanvasElement): () => void {
  const pen = canvas.getContext('2d');
  if (!pen) return () => undefined;
  // At one canvas pixel for each CSS pixel, the thin lines would be blurred on a phone.
  Object.assign(canvas, { width: width * devicePixelRatio, height: height * devicePixelRatio });
  pen.scale(devicePixelRatio, devicePixelRatio);
  pen.strokeStyle = pen.fillStyle = gold;

  const rays = createRays();
  const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  let frame = 0;
  const drawFrame = () => {
    pen.clearRect(0, 0, width, height);
    for (const ray of rays) {
      move(ray);
      draw(pen, ray);
    }
    if (!isStill) frame = requestAnimationFrame(drawFrame);
  };
  drawFrame();
  return () => cancelAnimationFrame(frame);
}

function createRays(): Ray[] {
  const rays: Ray[] = [];
  for (let angle = 0; angle < 350; angle += 12 + Math.random() * 6) {
    rays.push({
      angle,
      speed: 1 + Math.random(),
      distance: shortest + Math.floor(Math.random() * (longest - shortest + 1)),
      direction: Math.random() < 1 / 3 ? -1 : 1,
    });
  }
  return rays;
}

function move(ray: Ray): void {
  if (ray.distance < shortest) ray.direction = 1;
  else if (ray.distance > longest) ray.direction = -1;
  ray.distance += 0.2 * ray.direction * ray.speed * (100 / ray.distance);
}

function draw(pen: CanvasRenderingContext2D, { angle, distance }: Ray): void {
  const radians = (angle * Math.PI) / 180;
  const x = width / 2 + distance * Math.cos(radians);
  const y = height / 2 + distance * Math.sin(radians);

  pen.beginPath();
  pen.moveTo(width / 2, height / 2);
  pen.lineTo(x, y);
  pen.lineWidth = 0.3;
  pen.stroke();

  pen.beginPath();
  pen.arc(x, y, 3, 0, 2 * Math.PI);
  pen.fill();
  pen.lineWidth = 0.5;
  pen.stroke();
}
