using System.Numerics;
using System.Security.Cryptography;
using System.Text;

namespace Client;

public static partial class Util
{
    /// <param name="digit">The decimal place, 1 to 4, in which the two must not differ; else the fifth.</param>
    public static bool FloatEquals(float a, float b, int digit) => MathF.Abs(a - b) < Tolerance(digit);

    /// <inheritdoc cref="FloatEquals"/>
    public static bool Vector3Equals(Vector3 a, Vector3 b, int digit) =>
        FloatEquals(a.X, b.X, digit) && FloatEquals(a.Y, b.Y, digit) && FloatEquals(a.Z, b.Z, digit);

    /// <param name="format">"x2" for two lower-case digits a byte.</param>
    public static string ToHex(byte[] bytes, string format) => string.Concat(bytes.Select(one => one.ToString(format)));

    public static string StringMD5(string? text) => string.IsNullOrEmpty(text) ? "" : Convert.ToHexStringLower(MD5.HashData(Encoding.UTF8.GetBytes(text)));

    public static string FileMD5(string path)
    {
        using var file = File.OpenRead(path);
        return Convert.ToHexStringLower(MD5.HashData(file));
    }

    /// <summary>Nine digits that nobody can foretell.</summary>
    public static string RandomDEC() => ToHex(RandomNumberGenerator.GetBytes(3), "D3");

    /// <summary>Items drawn at random, none twice; all of them when there are not as many.</summary>
    public static List<T> GetRandomElements<T>(List<T>? list, int quantity)
    {
        var left = list?.ToList() ?? [];
        var drawn = new List<T>();
        while (drawn.Count < quantity && left.Count > 0)
        {
            var index = World.Current.Random.Next(left.Count);
            drawn.Add(left[index]);
            left.RemoveAt(index);
        }
        return drawn;
    }

    /// <inheritdoc cref="GetRandomElements{T}(List{T}, int)"/>
    public static Dictionary<K, V> GetRandomElements<K, V>(Dictionary<K, V>? map, int quantity) where K : notnull =>
        GetRandomElements(map?.Keys.ToList(), quantity).ToDictionary(key => key, key => map![key]);

    private static float Tolerance(int digit) => digit switch
    {
        1 => 0.1f,
        2 => 0.01f,
        3 => 0.001f,
        4 => 0.0001f,
        _ => 0.00001f,
    };
}
