;; Vectors of 384 numbers as bytes, worked on many numbers at a time. `wat2wasm --enable-simd` (npm package wabt) makes
;; the text in vector-codes-wasm.ts of it.
(module
  (import "env" "memory" (memory 1 65536))

  ;; Writes the vector of floats at $from as bytes to $to, in steps of which the largest number has 127; answers a step.
  (func (export "encode") (param $from i32) (param $to i32) (result f32)
    (local $at i32) (local $most v128) (local $largest f32) (local $scale v128)
    (local.set $at (local.get $from))
    (loop $next
      (local.set $most (f32x4.max (local.get $most) (f32x4.abs (v128.load (local.get $at)))))
      (br_if $next (i32.lt_u (local.tee $at (i32.add (local.get $at) (i32.const 16))) (i32.add (local.get $from) (i32.const 1536)))))
    (local.set $largest
      (f32.max
        (f32.max (f32x4.extract_lane 0 (local.get $most)) (f32x4.extract_lane 1 (local.get $most)))
        (f32.max (f32x4.extract_lane 2 (local.get $most)) (f32x4.extract_lane 3 (local.get $most)))))
    (if (f32.gt (local.get $largest) (f32.const 0))
      (then (local.set $scale (f32x4.splat (f32.div (f32.const 127) (local.get $largest))))))
    (local.set $at (local.get $from))
    (loop $next
      (v128.store (local.get $to)
        (i8x16.narrow_i16x8_s
          (i16x8.narrow_i32x4_s
            (call $round (v128.load (local.get $at)) (local.get $scale))
            (call $round (v128.load offset=16 (local.get $at)) (local.get $scale)))
          (i16x8.narrow_i32x4_s
            (call $round (v128.load offset=32 (local.get $at)) (local.get $scale))
            (call $round (v128.load offset=48 (local.get $at)) (local.get $scale)))))
      (local.set $to (i32.add (local.get $to) (i32.const 16)))
      (br_if $next (i32.lt_u (local.tee $at (i32.add (local.get $at) (i32.const 64))) (i32.add (local.get $from) (i32.const 1536)))))
    (f32.div (local.get $largest) (f32.const 127)))

  (func $round (param $values v128) (param $scale v128) (result v128)
    (i32x4.trunc_sat_f32x4_s (f32x4.nearest (f32x4.mul (local.get $values) (local.get $scale)))))

  ;; Multiplies the vectors from $row to $end, and with each the three that lie $apart, twice and three times as far behind
  ;; it, with the two-byte numbers at $query: the memory gives four places at a time sooner than one. The sums go to $out, four
  ;; bytes for each of 384.
  (func (export "score") (param $row i32) (param $end i32) (param $apart i32) (param $query i32) (param $out i32)
    (local $factor v128) (local $place i32)
    (local $at i32) (local $second_at i32) (local $third_at i32) (local $fourth_at i32)
    (local $first v128) (local $second v128) (local $third v128) (local $fourth v128)
    (local $sums_apart i32) (local $sum_at i32)
    (local.set $sums_apart (i32.div_u (local.get $apart) (i32.const 96)))
    (loop $next
      (local.set $first (v128.const i32x4 0 0 0 0))
      (local.set $second (local.get $first))
      (local.set $third (local.get $first))
      (local.set $fourth (local.get $first))
      (local.set $place (local.get $query))
      (local.set $at (local.get $row))
      (local.set $second_at (i32.add (local.get $at) (local.get $apart)))
      (local.set $third_at (i32.add (local.get $second_at) (local.get $apart)))
      (local.set $fourth_at (i32.add (local.get $third_at) (local.get $apart)))
      (loop $places
        (local.set $factor (v128.load (local.get $place)))
        (local.set $first (i32x4.add (local.get $first) (i32x4.dot_i16x8_s (local.get $factor) (v128.load8x8_s (local.get $at)))))
        (local.set $second (i32x4.add (local.get $second) (i32x4.dot_i16x8_s (local.get $factor) (v128.load8x8_s (local.get $second_at)))))
        (local.set $third (i32x4.add (local.get $third) (i32x4.dot_i16x8_s (local.get $factor) (v128.load8x8_s (local.get $third_at)))))
        (local.set $fourth (i32x4.add (local.get $fourth) (i32x4.dot_i16x8_s (local.get $factor) (v128.load8x8_s (local.get $fourth_at)))))
        (local.set $at (i32.add (local.get $at) (i32.const 8)))
        (local.set $second_at (i32.add (local.get $second_at) (i32.const 8)))
        (local.set $third_at (i32.add (local.get $third_at) (i32.const 8)))
        (local.set $fourth_at (i32.add (local.get $fourth_at) (i32.const 8)))
        (br_if $places (i32.lt_u (local.tee $place (i32.add (local.get $place) (i32.const 16))) (i32.add (local.get $query) (i32.const 768)))))
      (i32.store (local.get $out) (call $sum (local.get $first)))
      (i32.store (local.tee $sum_at (i32.add (local.get $out) (local.get $sums_apart))) (call $sum (local.get $second)))
      (i32.store (local.tee $sum_at (i32.add (local.get $sum_at) (local.get $sums_apart))) (call $sum (local.get $third)))
      (i32.store (i32.add (local.get $sum_at) (local.get $sums_apart)) (call $sum (local.get $fourth)))
      (local.set $out (i32.add (local.get $out) (i32.const 4)))
      (br_if $next (i32.lt_u (local.tee $row (i32.add (local.get $row) (i32.const 384))) (local.get $end)))))

  (func $sum (param $lanes v128) (result i32)
    (i32.add
      (i32.add (i32x4.extract_lane 0 (local.get $lanes)) (i32x4.extract_lane 1 (local.get $lanes)))
      (i32.add (i32x4.extract_lane 2 (local.get $lanes)) (i32x4.extract_lane 3 (local.get $lanes))))))
