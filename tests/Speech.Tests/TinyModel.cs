/*
 * Writes a model file whose weights are worked out by hand instead of trained. Write puts out the
 * header, the frequency bands and the vocabulary, followed by the named tables of weights, all
 * through one BinaryWriter, so the order of the calls is the layout of the file. The encoder turns
 * a loud frequency band into a number at the place of its phrase. The decoder's cross attention
 * picks the moments with a tone, the word table turns the place into a word, and the last layers
 * end the text after one word.
 */
using System.Text;

namespace Speech.Tests;

/// <summary>Writes a small speech model for tests, which hears six tones as six phrases.</summary>
/// <remarks>The first six numbers of each vector stand for the phrases.</remarks>
internal static class TinyModel
{
    private const int Words = 51865;
    private const int End = 50257;
    private const int Places = 16;
    private const int Bands = 80;
    private const int Frequencies = 201;
    /// <summary>
    /// Number of the empty word, which is chosen when no tone is heard. It is also the place in the
    /// vector that votes for this word, and the count of phrases before it.
    /// </summary>
    private const int Nothing = 6;
    /// <summary>
    /// Place that votes for the end of the text.
    /// </summary>
    private const int Ended = 7;
    /// <summary>
    /// Place that is set as soon as a word from 0 to 6 has been said.
    /// </summary>
    private const int Said = 8;
    /// <summary>
    /// Place that the encoder sets at every moment. In silence it is the only one that stands out
    /// after normalisation, which pushes the phrase places below zero.
    /// </summary>
    private const int Rest = 9;

    private static readonly string[] Norms = ["attn_ln", "cross_attn_ln", "mlp_ln"];
    private static readonly string[] Attentions = ["attn", "cross_attn"];

    /// <summary>The frequencies that the model hears as phrases, in hertz.</summary>
    public static double[] Tones { get; } = [410, 782, 1173, 1722, 2528, 3711];

    /// <param name="phrases">The six phrases that the model can recognise.</param>
    public static void Write(string file, string[] phrases)
    {
        using var writer = new BinaryWriter(File.Create(file));
        foreach (var value in (int[])[0x67676d6c, Words, 1500, Places, 1, 0, 448, Places, 1, 1, Bands, 1, Bands, Frequencies])
            writer.Write(value);
        WriteFrequencyBands(writer);
        WriteVocabulary(writer, phrases);

        WriteTable(writer, "encoder.positional_embedding", [Places, 1500], (place, _) => place == Rest ? 1 : 0);
        WriteTable(writer, "decoder.positional_embedding", [Places, 448]);
        // A tone counts as heard when its frequency band is much louder than all others.
        WriteTable(
            writer, "encoder.conv1.weight", [3, Bands, Places],
            (tap, band, place) => tap != 1 || place >= Nothing ? 0 : band == 10 * (place + 1) ? 19.75f : -0.25f, isHalf: true);
        // The weights of a place add up to 19.75 - 79 * 0.25 = 0, so equal loudness in all bands
        // cancels out and leaves -12. A band must exceed the others by more than 12 / 19.75, about
        // 0.61, to get above zero.
        WriteTable(writer, "encoder.conv1.bias", [1, Places], (_, place) => place < Nothing ? -12 : 0);
        WriteTable(writer, "encoder.conv2.weight", [3, Places, Places], (tap, from, to) => tap == 1 && from == to ? 1 : 0, isHalf: true);
        WriteTable(writer, "encoder.conv2.bias", [1, Places]);
        WriteNormalizationWeights(writer, "encoder.ln_post", _ => 1);
        // Places after Ended get the weight 0, so the 20 at Said cannot influence the choice of
        // the next word.
        WriteNormalizationWeights(writer, "decoder.ln", place => place <= Ended ? 10 : 0);
        // This is the only table that links words to vectors, so it serves both ways: it sets Said
        // after a word was spoken, and it scores the next word by its own place.
        WriteTable(writer, "decoder.token_embedding.weight", [Places, Words], (place, word) =>
            word == End ? (place == Ended ? 1 : 0) : word > Nothing ? 0 : place == word ? 1 : place == Said ? 20 : 0, isHalf: true);

        const string block = "decoder.blocks.0.";
        foreach (var norm in Norms) WriteNormalizationWeights(writer, block + norm, _ => 1);
        foreach (var attention in Attentions) WriteAttentionWeights(writer, block + attention, isUsed: attention == "cross_attn");
        // A vector with one dominant place out of 16 normalises to almost 3.9 there. Once a word
        // was said, 10 * 3.9 - 15 = 24 passes through and raises Ended by far more than any
        // phrase. Before that the sum is negative and Ended stays low.
        WriteTable(writer, block + "mlp.0.weight", [Places, 64], (from, to) => from == Said && to == 0 ? 10 : 0, isHalf: true);
        WriteTable(writer, block + "mlp.0.bias", [64], (to, _) => to == 0 ? -15 : 0);
        WriteTable(writer, block + "mlp.2.weight", [64, Places], (from, to) => from == 0 && to == Ended ? 20 : 0, isHalf: true);
        WriteTable(writer, block + "mlp.2.bias", [Places]);
    }

    /// <summary>Writes triangular frequency bands, which are evenly spaced for the human ear.</summary>
    private static void WriteFrequencyBands(BinaryWriter writer)
    {
        // Each band shares its edges with its neighbours, so 80 bands need 82 edges.
        var edges = Enumerable.Range(0, Bands + 2).Select(i => ToHertz(ToPitch(8000) * i / (Bands + 1))).ToArray();
        for (var band = 0; band < Bands; band++)
        {
            var (left, middle, right) = (edges[band], edges[band + 1], edges[band + 2]);
            for (var i = 0; i < Frequencies; i++)
            {
                var at = 40.0 * i;
                // The height of 2 / width gives each triangle an area of 1, whatever its width.
                writer.Write(
                    (float)(Math.Max(0, Math.Min((at - left) / (middle - left), (right - at) / (right - middle))) * 2 / (right - left)));
            }
        }

        // Both branches meet at 1000 hertz, which is pitch 15. Below it the scale is linear, above
        // it logarithmic.
        static double ToPitch(double hertz) => hertz < 1000 ? hertz * 3 / 200 : 15 + 27 * Math.Log(hertz / 1000) / Math.Log(6.4);

        static double ToHertz(double pitch) => pitch < 15 ? pitch * 200 / 3 : 1000 * Math.Exp((pitch - 15) * Math.Log(6.4) / 27);
    }

    private static void WriteVocabulary(BinaryWriter writer, string[] phrases)
    {
        // Every single byte is also a word, so that any text can be split into words.
        byte[][] words = [
            .. phrases.Select(Encoding.UTF8.GetBytes), [], [(byte)' '], .. Enumerable.Range(0, 256).Select(value => new[] { (byte)value })
        ];
        // The position in the list is the number of the word, so exactly six phrases must come
        // first for the empty word to get number 6.
        writer.Write(words.Length);
        foreach (var word in words)
        {
            // The length counts bytes, not characters: a phrase of two Chinese characters takes 6.
            writer.Write(word.Length);
            writer.Write(word);
        }
    }

    private static void WriteNormalizationWeights(BinaryWriter writer, string name, Func<int, float> weight)
    {
        WriteTable(writer, name + ".weight", [Places], (place, _) => weight(place));
        WriteTable(writer, name + ".bias", [Places]);
    }

    private static void WriteAttentionWeights(BinaryWriter writer, string name, bool isUsed)
    {
        // The query is the same for every word. Its 16 meets the sum of the phrase places in the
        // key, so moments with a tone outweigh silent ones.
        Write("query", (_, _) => 0, place => place == 0 ? 16 : 0);
        Write("key", (from, to) => from < Nothing && to == 0 ? 1 : 0, null);
        Write("value", (from, to) => from < Nothing && from == to ? 1 : 0, _ => 0);
        // The 1.5 lies between a heard phrase, almost 3.9, and silence, slightly below 0, so the
        // empty word wins only without a tone.
        Write("out", (from, to) => from == to ? 1 : 0, place => place == Nothing ? 1.5f : 0);

        void Write(string part, Func<int, int, float> weight, Func<int, float>? bias)
        {
            // An unused attention still gets its tables, but filled with zeros, so it adds
            // nothing.
            WriteTable(writer, $"{name}.{part}.weight", [Places, Places], (from, to) => isUsed ? weight(from, to) : 0, isHalf: true);
            if (bias is not null) WriteTable(writer, $"{name}.{part}.bias", [Places], (place, _) => isUsed ? bias(place) : 0);
        }
    }

    private static void WriteTable(
        BinaryWriter writer, string name, int[] shape, Func<int, int, float>? value = null, bool isHalf = false) =>
        WriteTable(writer, name, shape, (a, b, _) => value?.Invoke(a, b) ?? 0, isHalf);

    /// <param name="shape">The length of each dimension. The index of the first dimension changes fastest in the file.</param>
    private static void WriteTable(BinaryWriter writer, string name, int[] shape, Func<int, int, int, float> value, bool isHalf = false)
    {
        writer.Write(shape.Length);
        writer.Write(name.Length);
        writer.Write(isHalf ? 1 : 0);
        foreach (var length in shape) writer.Write(length);
        writer.Write(Encoding.ASCII.GetBytes(name));
        // A missing second or third dimension counts as length 1, so the same loops write tables
        // of one to three dimensions.
        for (var c = 0; c < shape.ElementAtOrDefault(2) + (shape.Length < 3 ? 1 : 0); c++)
            for (var b = 0; b < (shape.Length < 2 ? 1 : shape[1]); b++)
                for (var a = 0; a < shape[0]; a++)
                {
                    if (isHalf) writer.Write((Half)value(a, b, c));
                    else writer.Write(value(a, b, c));
                }
    }
}
