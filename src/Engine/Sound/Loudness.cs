namespace Engine;

/// <summary>Measures how loud a sound seems to people, according to the standard ITU-R BS.1770.</summary>
public static class Loudness
{
    /// <summary>Returns the loudness of the loudest 0.4 seconds, in LUFS. Silence is added to shorter sounds.</summary>
    public static float MeasureLoudestPart(ReadOnlySpan<float> samples, int sampleRate) => ToLufs(MeasurePower(samples, sampleRate).Max());

    private static float ToLufs(double power) => (float)(-0.691 + 10 * Math.Log10(power + 1e-12));

    /// <summary>
    /// Returns the power of overlapping parts of a sound. Each part lasts 0.4 seconds, and starts 0.1 seconds after the previous one.
    /// </summary>
    private static double[] MeasurePower(ReadOnlySpan<float> samples, int sampleRate)
    {
        const int Overlap = 4;
        var hop = sampleRate / 10;
        var sums = new double[Math.Max((samples.Length + hop - 1) / hop, Overlap)];
        var shelf = Filter.CreateShelf(sampleRate);
        var highPass = Filter.CreateHighPass(sampleRate);
        for (var i = 0; i < samples.Length; i++)
        {
            var heard = highPass.Apply(shelf.Apply(samples[i]));
            sums[i / hop] += heard * heard;
        }
        var blocks = new double[sums.Length - Overlap + 1];
        for (var i = 0; i < blocks.Length; i++) blocks[i] = (sums[i] + sums[i + 1] + sums[i + 2] + sums[i + 3]) / (Overlap * hop);
        return blocks;
    }

    /// <summary>An audio filter from ITU-R BS.1770, adapted to any sample rate.</summary>
    private struct Filter(double b0, double b1, double b2, double a1, double a2)
    {
        private double x1, x2, y1, y2;

        /// <summary>Creates a filter that makes high tones louder, as a listener's head does.</summary>
        public static Filter CreateShelf(int sampleRate)
        {
            double k = Math.Tan(Math.PI * 1681.974450955533 / sampleRate), q = 0.7071752369554196;
            double high = Math.Pow(10, 3.999843853973347 / 20), middle = Math.Pow(high, 0.4996667741545416);
            var a = 1 + k / q + k * k;
            return new Filter(
                (high + middle * k / q + k * k) / a, 2 * (k * k - high) / a, (high - middle * k / q + k * k) / a, 2 * (k * k - 1) / a,
                (1 - k / q + k * k) / a);
        }

        public static Filter CreateHighPass(int sampleRate)
        {
            double k = Math.Tan(Math.PI * 38.13547087602444 / sampleRate), q = 0.5003270373238773, a = 1 + k / q + k * k;
            return new Filter(1, -2, 1, 2 * (k * k - 1) / a, (1 - k / q + k * k) / a);
        }

        public double Apply(double sample)
        {
            var y = b0 * sample + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
            (x2, x1, y2, y1) = (x1, sample, y1, y);
            return y;
        }
    }
}
