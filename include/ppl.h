/*
 * Turns the raw frames of a video camera into finished pictures, and measures their colours.
 *
 *   ppl_context* camera = ppl_init();
 *   ppl_set_gamma(camera, 4);
 *   ppl_process_blrtoi420(camera, raw, picture, 640, 480, 640);   (once a frame)
 *   ppl_free(camera);
 *
 * These rules hold for every function, unless its own comment says otherwise:
 *
 * - A uint8_t result is 1 for success and 0 for refusal. A refused call changes nothing. Where a comment says "keeps a
 *   refused value", the getter shows that value from then on, but frames are converted with the last accepted one,
 *   until the same colour or threshold is set to an accepted one.
 * - A uint8_t argument or control is a switch: 0 is off, anything else is on.
 * - Buffers may not overlap, except those that a call only reads.
 * - No pointer may be null, and a context is one that ppl_init returned and ppl_free has not taken back.
 * - One call at a time on a context. Different contexts may be used by different threads at the same time.
 * - Nothing allocates memory. A call takes up to 7 KB of stack, 5 KB in 32 bits. Only the functions that convert frames
 *   use floating-point or SIMD registers.
 * - A pointer that a getter returns stays the same while the context is taken. What it points at changes with the next
 *   frame, setter or reset.
 */
#ifndef PPL_H
#define PPL_H

#ifdef __KERNEL__
#include <linux/types.h>
#else
#include <stdint.h>
#endif

#ifdef __cplusplus
extern "C" {
#endif

/* The settings, the statistics and the working memory of one camera stream. */
typedef struct ppl_context ppl_context;

#ifdef __GNUC__
#pragma GCC visibility push(default)
#endif

/* ---- Life cycle ---- */

/* Module entry of a driver: makes all eight contexts free and clears them, whoever holds them. Uses neither argument,
 * returns 0. Not needed elsewhere. */
int32_t DriverEntry(void* driver, void* registry_path);

/* Module exit of a driver: does nothing, returns 0. */
int32_t DllUnload(void);

/*
 * Takes one of the eight contexts, with every control at its default; null when all are taken. Any thread may call it,
 * also while others do. What its last owner left stays: the input size, the statistics, the frame count, the sensor
 * type and the place of the moving block (quality 4).
 */
ppl_context* ppl_init(void);

/* Gives a context back; any thread may call it, but ONLY AFTER THE CONTEXT'S LAST CALL HAS RETURNED. Returns 0 for null
 * and for an address that is not a context, 1 also for one that is free already. */
uint8_t ppl_free(ppl_context* ctx);

/* Every control of this file back to its default, except the sensor type. Input size, statistics and the shared gamma
 * curves stay. */
void ppl_reset_all_controls(ppl_context* ctx);

/* ---- Frame geometry ----
 *
 * The output size is the input size, scaled by the decimation. Frames bring their input size with them, so most callers
 * set the decimation only.
 *
 * With n = output width * output height, a destination holds
 *   I420        n + 2 * (n / 4) bytes: the planes Y, U (from byte n on) and V (from byte n + n / 4 on), the last two
 *               half as wide and high
 *   YUYV, UYVY  2 * n bytes
 *   RGB24       3 * n bytes: blue, green, red
 *   RGB32       4 * n bytes: blue, green, red, 0
 * RGB pictures begin with the bottom row, those of raw frames with the top row after ppl_set_v_mirror(ctx, 1).
 *
 * YUV is that of BT.601: luma 16 to 235, which sharpening may exceed, U and V 16 to 240. Greys of raw frames come out
 * faintly tinted, with U and V up to 5 away from 128.
 *
 * Rows have no padding. An odd last column or row of the input is ignored, in YUYV and UYVY also an odd last column of
 * the output; what the destination holds for it is left as it was.
 */

/* Input size in pixels and distance of its rows in bytes. Width 2 to 1280, height 2 to 1024, stride 0 to 1280. */
uint8_t ppl_new_frame_size(ppl_context* ctx, int32_t width, int32_t height, int32_t stride);

/*
 * Scale of the output: 0 full size (default), 1 half, 2 a quarter, -1 double width and height. Smaller pictures of
 * raw frames leave pixels out and don't average, so fine detail sparkles.
 *
 * The black lines enlarge the output height until the next ppl_new_frame_size; only conversions of interlaced frames
 * draw them, and not at double size. Refused if the output would be lower than 0 rows or reach 2 GB.
 *
 * THE VALUES THAT ARE SET ALREADY CHANGE NOTHING, even if a new frame size has dropped the black lines since.
 */
uint8_t ppl_set_decimation(ppl_context* ctx, int32_t decimation, int32_t top_black_lines, int32_t bottom_black_lines);
int32_t ppl_decimation(ppl_context* ctx);
int32_t ppl_decimation_top_black_lines(ppl_context* ctx);
int32_t ppl_decimation_bottom_black_lines(ppl_context* ctx);
void ppl_reset_decimation(ppl_context* ctx);

/*
 * Input size, decimation and black lines for a pair of sizes; rows follow each other without gaps. With use_table 0 any
 * input size is converted at full size and the output size is not looked at. Otherwise the pair must be one of these,
 * or the call is refused:
 *
 *   input               output
 *   1280x1024, 320x240  the same
 *   640x480             the same, 1280x960, 320x240, 160x120, 352x240, 352x288
 *   320x240             160x120
 *   720x480, 720x576    720 columns, at least as many rows
 *   704x480, 704x576    704, 352 or 176 columns, at least all, half or a quarter of the rows
 *   480x480             the same, 480x576
 *   480x576             the same
 *
 * 640x480 TO 352x240 OR 352x288 CONVERTS ALL 640x480 PIXELS, and the destination must hold them.
 * Interlaced frames get black lines for the rows beyond the scaled picture, half of them above it. Packed frames leave
 * these rows as they were.
 */
uint8_t ppl_new_frame_sizes(ppl_context* ctx, int32_t input_width, int32_t input_height, int32_t output_width,
                            int32_t output_height, uint8_t use_table);

/* ---- Picture ---- */

/*
 * How a raw frame becomes a picture, 0 to 14. Default 3.
 *
 *    3      fastest: each 2x2 cell on its own
 *    2      averages of neighbours
 *    1, 11  colours follow the edges; 11 also smooths flat areas
 *    0, 10  the same two with sharpening
 *   12      sharpened grey picture of the raw samples
 *   13      grey picture of the raw samples; I420 and RGB24 only
 *   14      averages with smoothed colours; I420, YUYV and UYVY only. Coloured fringes stay in the outer 16 columns (8
 *           off the fast path)
 *    4, 9   raw samples as they are, in grey, at full size and (not in RGB24) at half; the conversion returns 0.
 *           In I420, a red block moves through pictures of some widths, such as 320, 640 and 1280
 *    5 - 8  nothing is written, as with a quality that the output format lacks; the conversion returns 1
 */
int32_t ppl_quality(ppl_context* ctx);
uint8_t ppl_set_quality(ppl_context* ctx, int32_t quality);
void ppl_reset_quality(ppl_context* ctx);

/* Mirrors the picture left to right (h) or top to bottom (v), except in qualities 4 and 9. Default off. Conversions of
 * YUV frames do so only from packed input to I420. */
uint8_t ppl_h_mirror(ppl_context* ctx);
uint8_t ppl_v_mirror(ppl_context* ctx);
uint8_t ppl_set_h_mirror(ppl_context* ctx, uint8_t on);
uint8_t ppl_set_v_mirror(ppl_context* ctx, uint8_t on);
void ppl_reset_mirrors(ppl_context* ctx);

/* Never use SSE2 instructions, only MMX and the integer instructions of SSE. Default off. */
uint8_t ppl_P3_only(ppl_context* ctx);
uint8_t ppl_set_P3_only(ppl_context* ctx, uint8_t on);
void ppl_reset_P3_only(ppl_context* ctx);

/* Code of the sensor: 0x5754, 0x5948, 0x42564F or 0x7544F4D; 0 until one is set. Kept for the caller, NO EFFECT. */
uint32_t ppl_sensor_type(ppl_context* ctx);
uint8_t ppl_set_sensor_type(ppl_context* ctx, uint32_t code);

/* ---- Correction of the raw samples: (sample - black level) * gain + delta, limited to 0 to 255, then the gamma table
 * for RGB ---- */

/* Black level of each site of the colour filter, 0 to 255. Default 0. Keeps refused values; one bad level keeps all
 * four out of force. */
void ppl_optical_black_b_gb_gr_r(ppl_context* ctx, uint32_t* b, uint32_t* gb, uint32_t* gr, uint32_t* r);
uint8_t ppl_set_optical_black_b_gb_gr_r(ppl_context* ctx, uint32_t b, uint32_t gb, uint32_t gr, uint32_t r);
void ppl_reset_optical_black_b_gb_gr_r(ppl_context* ctx);

/* White balance, 0 to 2047 in steps of 8; 256 = 1.0 is the default. Keeps a refused value; one bad value of three keeps
 * all three out of force. */
int32_t ppl_nf88_r_gain(ppl_context* ctx);
int32_t ppl_nf88_g_gain(ppl_context* ctx);
int32_t ppl_nf88_b_gain(ppl_context* ctx);
uint8_t ppl_set_r_gain(ppl_context* ctx, int32_t gain);
uint8_t ppl_set_g_gain(ppl_context* ctx, int32_t gain);
uint8_t ppl_set_b_gain(ppl_context* ctx, int32_t gain);
uint8_t ppl_set_rgb_gain(ppl_context* ctx, int32_t r, int32_t g, int32_t b);
void ppl_reset_rgb_gain(ppl_context* ctx);

/* Added after the gain, -32768 to 32767. Default 0. Keeps a refused value; one bad value of three keeps all three out
 * of force. */
int32_t ppl_r_delta(ppl_context* ctx);
int32_t ppl_g_delta(ppl_context* ctx);
int32_t ppl_b_delta(ppl_context* ctx);
uint8_t ppl_set_r_delta(ppl_context* ctx, int32_t delta);
uint8_t ppl_set_g_delta(ppl_context* ctx, int32_t delta);
uint8_t ppl_set_b_delta(ppl_context* ctx, int32_t delta);
uint8_t ppl_set_rgb_delta(ppl_context* ctx, int32_t r, int32_t g, int32_t b);
void ppl_reset_rgb_delta(ppl_context* ctx);

/* A second set of gains, kept for the caller, NO EFFECT. Default 256. Any value is stored, although THE SETTERS ALWAYS
 * RETURN 0. */
int32_t ppl_nf88_quals_r_gain(ppl_context* ctx);
int32_t ppl_nf88_quals_g_gain(ppl_context* ctx);
int32_t ppl_nf88_quals_b_gain(ppl_context* ctx);
uint8_t ppl_set_quals_r_gain(ppl_context* ctx, int32_t gain);
uint8_t ppl_set_quals_g_gain(ppl_context* ctx, int32_t gain);
uint8_t ppl_set_quals_b_gain(ppl_context* ctx, int32_t gain);
uint8_t ppl_set_quals_rgb_gain(ppl_context* ctx, int32_t r, int32_t g, int32_t b);
void ppl_reset_quals_rgb_gain(ppl_context* ctx);

/* ---- Hot and dead pixels (qualities 0, 1 and 2) ---- */

/* Replaces pixels that stand out from their four neighbours, after gains and gamma. Leaves out up to 16 columns at the
 * left and right edge. Default off. The reset also sets the five values below back. */
uint8_t ppl_medium_filter_enabled(ppl_context* ctx);
uint8_t ppl_enable_medium_filter(ppl_context* ctx);
uint8_t ppl_disable_medium_filter(ppl_context* ctx);
void ppl_reset_medium_filter(ppl_context* ctx);

/* A pixel is hot above both this, -32768 to 32767, default 240, ... Keeps a refused value. */
int32_t ppl_medium_filter_hot_pixel_threshold(ppl_context* ctx);
uint8_t ppl_set_medium_filter_hot_pixel_threshold(ppl_context* ctx, int32_t threshold);

/* ... and this share of its neighbours' mean: -65536 to 65535, 64 = 1.0, default 80. Keeps a refused value. A
 * negative share acts as the largest one: then a pixel is hot only among neighbours of 0. */
int32_t ppl_nf88_medium_filter_hot_pixel_threshold_percentage(ppl_context* ctx);
uint8_t ppl_set_nf88_medium_filter_hot_pixel_threshold_percentage(ppl_context* ctx, int32_t share);

/* A pixel is dead below both this, -32768 to 32767, default 16, ... Keeps a refused value. */
int32_t ppl_medium_filter_dead_pixel_threshold(ppl_context* ctx);
uint8_t ppl_set_medium_filter_dead_pixel_threshold(ppl_context* ctx, int32_t threshold);

/* ... and this share of its neighbours' mean: -65536 to 65535, 64 = 1.0, default 48. Keeps a refused value. A
 * negative share acts as the largest one: then the threshold alone decides. */
int32_t ppl_nf88_medium_filter_dead_pixel_threshold_percentage(ppl_context* ctx);
uint8_t ppl_set_nf88_medium_filter_dead_pixel_threshold_percentage(ppl_context* ctx, int32_t share);

/* Not part of that filter: flat areas of quality 14. -32768 to 32767, default 24; acts only below 0. Keeps a refused
 * value. */
int32_t ppl_medium_filter_diff_threshold(ppl_context* ctx);
uint8_t ppl_set_medium_filter_diff_threshold(ppl_context* ctx, int32_t threshold);

/* ---- Sharpening and colour interpolation ---- */

/* Sharpens where the gradient lies above this, 0 to 1530. Default 100. Qualities 0, 10, 12 and 14. */
int32_t ppl_edge_threshold(ppl_context* ctx);
uint8_t ppl_set_edge_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_edge_threshold(ppl_context* ctx);

/* Sharpens where the gradient lies below this, 0 to 1530. Default 1530. Qualities 0, 10 and 12. */
int32_t ppl_edge_threshold2(ppl_context* ctx);
uint8_t ppl_set_edge_threshold2(ppl_context* ctx, int32_t threshold);
void ppl_reset_edge_threshold2(ppl_context* ctx);

/* Strength of the sharpening, 0 to 256 = 1.0. Default 32. */
int32_t ppl_nf88_edge_enhance_factor(ppl_context* ctx);
uint8_t ppl_set_nf88_edge_enhance_factor(ppl_context* ctx, int32_t factor);
void ppl_reset_nf88_edge_enhance_factor(ppl_context* ctx);

/* How much a flat area may vary, 0 to 255. Default 10. Qualities 10 and 11. */
int32_t ppl_CFA_T0_threshold(ppl_context* ctx);
uint8_t ppl_set_CFA_T0_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_CFA_T0_threshold(ppl_context* ctx);

/* From which contrast on an edge decides the direction of the interpolation, 0 to 63. Default 15. Qualities 0, 1, 10
 * and 11. */
int32_t ppl_CFA_T1_threshold(ppl_context* ctx);
uint8_t ppl_set_CFA_T1_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_CFA_T1_threshold(ppl_context* ctx);

/* How much the colours of an interlaced frame may change before they count as moving, 0 to 765. A change of U or V
 * alone counts four times. Default 50. */
int32_t ppl_intl_3T_threshold(ppl_context* ctx);
uint8_t ppl_set_intl_3T_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_intl_3T_threshold(ppl_context* ctx);

/* Kept for the caller, NO EFFECT: 0 to 3060, default 60. */
int32_t ppl_noise_filter_G_12T_threshold(ppl_context* ctx);
uint8_t ppl_set_noise_filter_G_12T_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_noise_filter_G_12T_threshold(ppl_context* ctx);

/* Kept for the caller, NO EFFECT: 0 to 2040, default 40. */
int32_t ppl_noise_filter_R_8T_threshold(ppl_context* ctx);
uint8_t ppl_set_noise_filter_R_8T_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_noise_filter_R_8T_threshold(ppl_context* ctx);

/* Kept for the caller, NO EFFECT: 0 to 2040, default 40. */
int32_t ppl_noise_filter_B_8T_threshold(ppl_context* ctx);
uint8_t ppl_set_noise_filter_B_8T_threshold(ppl_context* ctx, int32_t threshold);
void ppl_reset_noise_filter_B_8T_threshold(ppl_context* ctx);

/* ---- Colour ---- */

/*
 * Turns the sensor's colours into standard ones. Rows and columns red, green, blue; 256 = 1.0. Any values are accepted.
 * The default is 410, -57, -97, -98, 423, -71, -84, -143, 486.
 */
void ppl_sensor_matrix(ppl_context* ctx, int32_t matrix[9]);
uint8_t ppl_copy_sensor_matrix(ppl_context* ctx, const int32_t matrix[9]);
void ppl_reset_sensor_matrix(ppl_context* ctx);

/* Kept for the caller, NO EFFECT: any value, default 12. */
int32_t ppl_sensor_matrix_index_upper_bound(ppl_context* ctx);
uint8_t ppl_set_sensor_matrix_index_upper_bound(ppl_context* ctx, int32_t bound);
void ppl_reset_sensor_matrix_index_upper_bound(ppl_context* ctx);

/* Saturation, 0 (grey) to 512; 256 = 1.0 is the default. Hue: any angle in degrees, reported as 0 to 359; default 0. */
int32_t ppl_nf88_sat(ppl_context* ctx);
int32_t ppl_hue_degree(ppl_context* ctx);
uint8_t ppl_set_sat(ppl_context* ctx, int32_t saturation);
uint8_t ppl_set_hue(ppl_context* ctx, int32_t degrees);
uint8_t ppl_set_sat_hue(ppl_context* ctx, int32_t saturation, int32_t degrees);
void ppl_reset_sat_hue(ppl_context* ctx);

/* ---- Tone ----
 *
 * A table is 256 bytes, one for each input value. "copy" functions copy the caller's table in, "get" functions copy it
 * out.
 */

/*
 * Contrast, -127 to 127. Default 0. Sets the luma gain of the picture and makes the contrast table, which only quality
 * 13 shows. Reports the knee of that curve where x and y are not null: x = contrast, y = 0, or for a negative contrast
 * x = 0, y = -contrast.
 */
uint8_t ppl_set_contrast_c(ppl_context* ctx, int32_t contrast, int32_t* x, int32_t* y);
void ppl_reset_contrast(ppl_context* ctx);

/* Makes the contrast table alone, from a knee at (x, y) and its mirror image at (255 - x, 255 - y). x 0 to 127; entries
 * keep the low 8 bits of any y. */
uint8_t ppl_set_contrast_xy(ppl_context* ctx, int32_t x, int32_t y);

const uint8_t* ppl_contrast_table(ppl_context* ctx);
uint8_t ppl_copy_contrast_table(ppl_context* ctx, const uint8_t* table);

/* Takes both gamma tables from the shared curves: -32 (dark) to 32 (bright). Default 0, the transfer curve of BT.601
 * for a linear sensor. */
uint8_t ppl_set_gamma(ppl_context* ctx, int32_t setting);
void ppl_reset_gamma(ppl_context* ctx);

/* Exponent of the gamma curve times 4096, 0 after a table was copied in. Writes the last setting and its limits where
 * the pointers are not null. */
int32_t ppl_nf20_12_gamma(ppl_context* ctx, int32_t* setting, int32_t* min, int32_t* max);

/* The tables themselves: the one for RGB corrects every raw sample, the one for YUV serves quality 13. */
const uint8_t* ppl_rgb_gamma_table(ppl_context* ctx);
const uint8_t* ppl_yuv_gamma_table(ppl_context* ctx);
uint8_t ppl_copy_rgb_gamma_table(ppl_context* ctx, const uint8_t* table);
uint8_t ppl_copy_yuv_gamma_table(ppl_context* ctx, const uint8_t* table);
uint8_t ppl_get_rgb_gamma_table(ppl_context* ctx, uint8_t* table);
uint8_t ppl_get_yuv_gamma_table(ppl_context* ctx, uint8_t* table);

/* Contrast table, then gamma table. Always up to date. */
const uint8_t* ppl_rgb_contrast_gamma_table(ppl_context* ctx);
const uint8_t* ppl_yuv_contrast_gamma_table(ppl_context* ctx);

/*
 * The curves that ppl_set_gamma chooses from: 65 tables of 256 bytes, for RGB and (16_235) for YUV. SHARED BY ALL
 * CONTEXTS: while a thread copies curves in, no other may call ppl_set_gamma, ppl_reset_gamma, ppl_reset_all_controls,
 * ppl_init or one of these four. New curves act from the next of those calls on.
 */
uint8_t ppl_copy_gamma_tables65x256(ppl_context* ctx, const uint8_t* tables);
uint8_t ppl_copy_gamma_tables65x256_16_235(ppl_context* ctx, const uint8_t* tables);
uint8_t ppl_get_gamma_tables65x256(ppl_context* ctx, uint8_t* tables);
uint8_t ppl_get_gamma_tables65x256_16_235(ppl_context* ctx, uint8_t* tables);

/* Kept for the caller, NO EFFECT. Default: each entry is its own index. The copies work, although THEY ALWAYS RETURN 0.
 */
const uint8_t* ppl_r_dekneel_table(ppl_context* ctx);
const uint8_t* ppl_g_dekneel_table(ppl_context* ctx);
const uint8_t* ppl_b_dekneel_table(ppl_context* ctx);
uint8_t ppl_copy_r_dekneel_table(ppl_context* ctx, const uint8_t* table);
uint8_t ppl_copy_g_dekneel_table(ppl_context* ctx, const uint8_t* table);
uint8_t ppl_copy_b_dekneel_table(ppl_context* ctx, const uint8_t* table);
void ppl_reset_rgb_dekneel_table(ppl_context* ctx);

/* ---- Statistics ----
 *
 * They describe the last raw frame that was not refused; conversions of YUV frames leave them alone. Means are red,
 * green, blue after each other, times 256.
 *
 * "qual" figures and histograms measure samples after the black level and before the gains. ALL OTHERS MIX SAMPLES FROM
 * BEFORE AND AFTER THE GAMMA TABLE: compare them with a target that you found with the same settings.
 *
 * Not all cells (2x2 samples) are measured, and on the fast path others than off it. So ppl_rgb_means_whole_frame and
 * the numbers of cells are rough: up to 6 % off at 640x480, more in smaller frames. They are right in qualities 3 and
 * 13, if width and height are multiples of 4.
 */

/* Whether frames are measured. Default on; without it all means, numbers and histograms are 0. Quality 12 gives plain
 * means only, 13 those of the whole frame only. */
uint8_t ppl_mean_collection(ppl_context* ctx);
uint8_t ppl_set_mean_collection(ppl_context* ctx, uint8_t on);
void ppl_reset_mean_collection(ppl_context* ctx);

const uint32_t* ppl_rgb_means_whole_frame(ppl_context* ctx);

/*
 * 48 means, 8 windows across and 6 down, row by row from the top left of the raw frame. All 0 in qualities 3 and 13.
 * They are rough: those of an even surface differ, the more the smaller the frame, so compare a window with itself in
 * earlier frames. They can exceed 255 * 256, and in small frames some stay 0. They don't reach the right edge: at 352
 * columns nearly a quarter of the frame lies beyond them.
 */
const uint32_t* ppl_rgb_means_sub_windows(ppl_context* ctx);

/* The mean of all 48. */
const uint32_t* ppl_rgb_means_all_sub_windows(ppl_context* ctx);

/* Not a mean, but the sum of what no window covers, divided by the size of one window. It starts again from 0 at 2^20,
 * which bright frames with a wide border reach. */
const uint32_t* ppl_rgb_means_outside_all_sub_windows(ppl_context* ctx);

/* Returns 48; writes 8 and 6. */
int32_t ppl_n_sub_windows(ppl_context* ctx, int32_t* columns, int32_t* rows);

/*
 * Means of the frame's centre: of the four central windows, or of all windows with these four weighted 4, 8 or 16
 * times. As rough as the windows, and like them too far left in some widths. Computed by the call into memory that ALL
 * CONTEXTS SHARE: callers take turns and copy the result at once. While quality 3 is set, they are the means of the
 * whole frame.
 */
const uint32_t* ppl_rgb_means_whole_frame_4pts(ppl_context* ctx);
const uint32_t* ppl_rgb_means_whole_frame_central4(ppl_context* ctx);
const uint32_t* ppl_rgb_means_whole_frame_central8(ppl_context* ctx);
const uint32_t* ppl_rgb_means_whole_frame_central16(ppl_context* ctx);

/* Means and number of the cells that suit white balance, those inside all "qual" windows, and exposure, those inside
 * the "qAE" window. */
const uint32_t* ppl_qual_rgb_means_whole_frame(ppl_context* ctx);
uint32_t ppl_n_qual_2x2_whole_frame(ppl_context* ctx);
const uint32_t* ppl_qAE_rgb_means_whole_frame(ppl_context* ctx);
uint32_t ppl_n_qAE_2x2_whole_frame(ppl_context* ctx);

/*
 * Histograms, 256 bins each. They count the means of small groups of cells, in which cells outside the "qual" windows
 * are 0. FOR A HISTOGRAM OF THE WHOLE PICTURE, OPEN THE WINDOWS: set those for differences to -510 to 510. Divide a bin
 * by the sum of all bins of its colour, which depends on the frame's size and the quality.
 */
const uint32_t* ppl_r_histogram(ppl_context* ctx);
const uint32_t* ppl_g_histogram(ppl_context* ctx);
const uint32_t* ppl_b_histogram(ppl_context* ctx);

/* Frames so far, raw and YUV, whose sizes were not refused. */
uint32_t ppl_n_frame(ppl_context* ctx);

/*
 * Windows for the differences within a cell: blue - green of its row (BmGb), green - red of its row (GrmR), sum (p) and
 * difference (m) of both. Both bounds belong to the window. Defaults -25 to 25, for sum and difference -30 to 30. min
 * <= max; bounds beyond -32767 or 32766 are refused too, but kept like a refused value.
 */
int32_t ppl_qual_BmGb_min(ppl_context* ctx);
int32_t ppl_qual_BmGb_max(ppl_context* ctx);
uint8_t ppl_set_qual_BmGb_min_max(ppl_context* ctx, int32_t min, int32_t max);
int32_t ppl_qual_GrmR_min(ppl_context* ctx);
int32_t ppl_qual_GrmR_max(ppl_context* ctx);
uint8_t ppl_set_qual_GrmR_min_max(ppl_context* ctx, int32_t min, int32_t max);
int32_t ppl_qual_BmGb_p_GrmR_min(ppl_context* ctx);
int32_t ppl_qual_BmGb_p_GrmR_max(ppl_context* ctx);
uint8_t ppl_set_qual_BmGb_p_GrmR_min_max(ppl_context* ctx, int32_t min, int32_t max);
int32_t ppl_qual_BmGb_m_GrmR_min(ppl_context* ctx);
int32_t ppl_qual_BmGb_m_GrmR_max(ppl_context* ctx);
uint8_t ppl_set_qual_BmGb_m_GrmR_min_max(ppl_context* ctx, int32_t min, int32_t max);

/* Windows for each colour, 0 <= min <= max <= 255. Default 0 to 255. */
int32_t ppl_qual_R_min(ppl_context* ctx);
int32_t ppl_qual_R_max(ppl_context* ctx);
uint8_t ppl_set_qual_R_min_max(ppl_context* ctx, int32_t min, int32_t max);
int32_t ppl_qual_G_min(ppl_context* ctx);
int32_t ppl_qual_G_max(ppl_context* ctx);
uint8_t ppl_set_qual_G_min_max(ppl_context* ctx, int32_t min, int32_t max);
int32_t ppl_qual_B_min(ppl_context* ctx);
int32_t ppl_qual_B_max(ppl_context* ctx);
uint8_t ppl_set_qual_B_min_max(ppl_context* ctx, int32_t min, int32_t max);
uint8_t ppl_set_qual_RGB_min_max(ppl_context* ctx, int32_t r_min, int32_t r_max, int32_t g_min, int32_t g_max,
                                 int32_t b_min, int32_t b_max);

/* All "qual" windows. */
void ppl_reset_qual_min_max(ppl_context* ctx);

/* A cell is left out when all four samples lie above or all four lie below this window. 0 <= min <= max <= 255, default
 * 0 to 255. */
int32_t ppl_qAE_RGB_min(ppl_context* ctx);
int32_t ppl_qAE_RGB_max(ppl_context* ctx);
uint8_t ppl_set_qAE_RGB_min_max(ppl_context* ctx, int32_t min, int32_t max);
void ppl_reset_qAE_min_max(ppl_context* ctx);

/* ---- Conversion of raw frames ----
 *
 * A sample is one byte. Even rows begin with blue and green, odd rows with green and red. If your sensor begins
 * otherwise, pass the address of its first blue sample, and a width and height smaller by 2.
 *
 * Rows lie stride bytes apart, so the source holds stride * height bytes. IT IS REWRITTEN with the corrected samples.
 * The destination's size is described under "Frame geometry".
 *
 * A new size acts like ppl_new_frame_size. It is refused, and nothing touched, also when the stride is below the width.
 *
 * AFTER A YUV FRAME, A RAW FRAME CAN GIVE A LARGER PICTURE THAN BEFORE, since the decimation and the black lines of the
 * YUV frame stay. Call ppl_set_decimation in between.
 *
 * THESE FUNCTIONS USE SIMD REGISTERS and leave the MMX state empty; in a kernel, the caller saves and restores the
 * processor's state around them. Buffers may lie at any address, but a frame takes the fast path only if all the
 * addresses that you pass are multiples of 16.
 */
uint8_t ppl_process_blrtoi420(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height,
                              int32_t stride);
uint8_t ppl_process_blrtoyuyv(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height,
                              int32_t stride);
uint8_t ppl_process_blrtouyvy(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height,
                              int32_t stride);
uint8_t ppl_process_blrtorgb24(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height,
                               int32_t stride);
uint8_t ppl_process_blrtorgb32(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height,
                               int32_t stride);

/*
 * The same through a buffer of the caller: work holds what the destination of the functions above holds. It decides
 * about the fast path in place of the destination. Whatever work holds is passed on, also where the quality writes
 * nothing.
 *
 * I420: the picture in work is scaled to output_width x output_height, 2x2 to 4096 columns and any height; the
 * destination holds an I420 picture of that size.
 */
uint8_t ppl_process_blrtoi420_scaling_stride(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height,
                                             int32_t stride, uint8_t* destination, int32_t output_width,
                                             int32_t output_height, uint8_t* work);

/* The others copy work to the destination, which is as large, and ignore the output size. */
uint8_t ppl_process_blrtoyuyv_scaling_stride(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height,
                                             int32_t stride, uint8_t* destination, int32_t output_width,
                                             int32_t output_height, uint8_t* work);
uint8_t ppl_process_blrtouyvy_scaling_stride(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height,
                                             int32_t stride, uint8_t* destination, int32_t output_width,
                                             int32_t output_height, uint8_t* work);
uint8_t ppl_process_blrtorgb24_scaling_stride(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height,
                                              int32_t stride, uint8_t* destination, int32_t output_width,
                                              int32_t output_height, uint8_t* work);
uint8_t ppl_process_blrtorgb32_scaling_stride(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height,
                                              int32_t stride, uint8_t* destination, int32_t output_width,
                                              int32_t output_height, uint8_t* work);

/* ---- Conversion of frames that are already YUV ----
 *
 * New sizes act like ppl_new_frame_sizes with its table, so 640x480 TO 352x240 OR 352x288 WRITES ALL 640x480 PIXELS.
 * Sizes that the table lacks are refused, unless the context has them already: call, for instance,
 * ppl_new_frame_sizes(ctx, 800, 600, 800, 600, 0) before the first frame and after frames of another size.
 *
 * Processor state and alignment as for raw frames.
 */

/* From packed frames of 2 * input_width * input_height bytes. */
uint8_t ppl_process_yuyvtoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                               int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t ppl_process_uyvytoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                               int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t ppl_process_yuyvtorgb24(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                                int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t ppl_process_uyvytorgb24(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                                int32_t input_height, int32_t output_width, int32_t output_height);

/*
 * From packed frames of 12 bits a pixel. 12 bytes hold 8 pixels: Y U Y V Y U Y V Y Y Y Y, where the first U and V
 * belong to the first four pixels. Two names of one function.
 */
uint8_t ppl_process_uyvyyyyytoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                                   int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t ppl_process_yuyvyyyytoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                                   int32_t input_height, int32_t output_width, int32_t output_height);

/* CONVERTS NOTHING and returns 0, but takes over the sizes and counts the frame like the others. */
uint8_t ppl_process_rgb24torgb32(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                                 int32_t input_height, int32_t output_width, int32_t output_height);

/*
 * From interlaced frames: even and odd hold every second row each, reference is the odd one of the frame before. Where
 * the colours of odd have changed since, those of the rows above and below replace them; luma stays. For the first
 * frame, pass odd as reference. Each of the three buffers holds input_width * input_height bytes, where input_height
 * counts the rows of both.
 */
uint8_t ppl_process_intlyuyvtoyuyv(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                   uint8_t* destination, int32_t input_width, int32_t input_height,
                                   int32_t output_width, int32_t output_height);
uint8_t ppl_process_intluyvytouyvy(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                   uint8_t* destination, int32_t input_width, int32_t input_height,
                                   int32_t output_width, int32_t output_height);
uint8_t ppl_process_intlyuyvtoi420(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                   uint8_t* destination, int32_t input_width, int32_t input_height,
                                   int32_t output_width, int32_t output_height);
uint8_t ppl_process_intluyvytoi420(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                   uint8_t* destination, int32_t input_width, int32_t input_height,
                                   int32_t output_width, int32_t output_height);
uint8_t ppl_process_intlyuyvtorgb24(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t ppl_process_intluyvytorgb24(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);

/* ---- Convenience conversions ----
 *
 * They do what the functions above do, and save and restore the processor's state themselves. For that they need all
 * buffers on 8-byte boundaries. Where one is not, or the processor lacks what is needed, they return 0 and write a
 * simple stand-in picture of the output size that was asked for, also for sizes that the functions above refuse. Only
 * an input beyond 2x2 to 1280x1024 and an output beyond 1x1 to 2560x2048 have none. For a null buffer they write
 * nothing and return 0.
 */

/*
 * Raw frames. The end of the name says how large the picture becomes. That decimation stays set for later frames,
 * unless the size was refused or a stand-in was written.
 *
 *   (nothing)          full size
 *   _deci_2_1          half width and height
 *   _intp_1_2          double width and height
 *   _intp_1_2_stride   the same, from rows that lie 2 * width bytes apart (up to 640 columns)
 *   _intp_1_4_stride   the same, from rows that lie 4 * width bytes apart (up to 320 columns)
 */
uint8_t BaylorToI420MMX(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height);
uint8_t BaylorToI420MMX_deci_2_1(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                 int32_t height);
uint8_t BaylorToI420MMX_intp_1_2(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                 int32_t height);
uint8_t BaylorToI420MMX_intp_1_2_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                        int32_t height);
uint8_t BaylorToI420MMX_intp_1_4_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                        int32_t height);
uint8_t BaylorToYUYVMMX(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height);
uint8_t BaylorToYUYVMMX_deci_2_1(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                 int32_t height);
uint8_t BaylorToYUYVMMX_intp_1_2(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                 int32_t height);
uint8_t BaylorToYUYVMMX_intp_1_2_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                        int32_t height);
uint8_t BaylorToYUYVMMX_intp_1_4_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                        int32_t height);
uint8_t BaylorToUYVYMMX(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height);
uint8_t BaylorToUYVYMMX_deci_2_1(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                 int32_t height);
uint8_t BaylorToUYVYMMX_intp_1_2(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                 int32_t height);
uint8_t BaylorToUYVYMMX_intp_1_2_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                        int32_t height);
uint8_t BaylorToUYVYMMX_intp_1_4_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                        int32_t height);
uint8_t BaylorToRGB24MMX(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height);
uint8_t BaylorToRGB24MMX_deci_2_1(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                  int32_t height);
uint8_t BaylorToRGB24MMX_intp_1_2(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                  int32_t height);
uint8_t BaylorToRGB24MMX_intp_1_2_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                         int32_t height);
uint8_t BaylorToRGB24MMX_intp_1_4_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                         int32_t height);
uint8_t BaylorToRGB32MMX(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height);
uint8_t BaylorToRGB32MMX_deci_2_1(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                  int32_t height);
uint8_t BaylorToRGB32MMX_intp_1_2(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                  int32_t height);
uint8_t BaylorToRGB32MMX_intp_1_2_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                         int32_t height);
uint8_t BaylorToRGB32MMX_intp_1_4_stride(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width,
                                         int32_t height);

/* Packed YUV frames. */
uint8_t YUYVToI420MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                      int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t UYVYToI420MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                      int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t YUYVToRGB24MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                       int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t UYVYToRGB24MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                       int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t UYVYYYYYToI420MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                          int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t YUYVYYYYToI420MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                          int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t RGB24ToRGB32MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                        int32_t input_height, int32_t output_width, int32_t output_height);

/* Interlaced YUV frames. Without motion test (_no_motion) the two fields are always woven together; reference is not
 * read then and may be null. */
uint8_t IntlYUYVToYUYVMMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                          uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                          int32_t output_height);
uint8_t IntlYUYVToYUYVMMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t IntlUYVYToUYVYMMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                          uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                          int32_t output_height);
uint8_t IntlUYVYToUYVYMMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t IntlUYVYToYUYVMMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                          uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                          int32_t output_height);
uint8_t IntlUYVYToYUYVMMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t IntlYUYVToUYVYMMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                          uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                          int32_t output_height);
uint8_t IntlYUYVToUYVYMMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t IntlYUYVToI420MMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                          uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                          int32_t output_height);
uint8_t IntlYUYVToI420MMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t IntlUYVYToI420MMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                          uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                          int32_t output_height);
uint8_t IntlUYVYToI420MMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                                    uint8_t* destination, int32_t input_width, int32_t input_height,
                                    int32_t output_width, int32_t output_height);
uint8_t IntlYUYVToRGB24MMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                           uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                           int32_t output_height);
uint8_t IntlYUYVToRGB24MMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even,
                                     const uint8_t* odd, uint8_t* destination, int32_t input_width,
                                     int32_t input_height, int32_t output_width, int32_t output_height);
uint8_t IntlUYVYToRGB24MMX(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,
                           uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                           int32_t output_height);
uint8_t IntlUYVYToRGB24MMX_no_motion(ppl_context* ctx, const uint8_t* reference, const uint8_t* even,
                                     const uint8_t* odd, uint8_t* destination, int32_t input_width,
                                     int32_t input_height, int32_t output_width, int32_t output_height);

#ifdef __GNUC__
#pragma GCC visibility pop
#endif

#ifdef __cplusplus
}
#endif

#endif
