using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Reflection.PortableExecutable;
using System.Text.RegularExpressions;

namespace Server.Tests;

public sealed class TextFilterTests
{
    /// <summary>A slow check would hold up the whole park.</summary>
    [Fact]
    public async Task Every_message_is_checked_quickly_whatever_it_contains()
    {
        var patterns = FindStringLiteralsInServerCode().Where(IsPattern).ToList();
        Assert.True(patterns.Count > 200);
        var current = "";
        var reading = Task.Run(() =>
        {
            foreach (var pattern in patterns)
            {
                current = pattern;
                foreach (var text in CreateSlowMessages(pattern)) TextFilter.Matches(text, pattern);
            }
        });
        // All patterns together usually take one second, so this limit leaves enough time for a busy machine.
        Assert.True(await Task.WhenAny(reading, Task.Delay(TimeSpan.FromSeconds(30))) == reading, current);
        await reading;
    }

    private static IEnumerable<string> CreateSlowMessages(string pattern)
    {
        const int Length = 480;
        const string Word = @"[\w-[\d_]]+";
        var words = Regex.Matches(pattern, Word).Select(match => match.Value).ToList();
        var endings = Regex.Matches(pattern, $@"({Word})\[({Word})\]")
            .SelectMany(match => match.Groups[2].Value.Select(letter => match.Groups[1].Value + letter));
        return words.Concat(endings).Append(string.Concat(words)).Distinct()
            .Select(word => string.Concat(Enumerable.Repeat(word, (Length / word.Length) + 1)) + "x");
    }

    /// <summary>Returns all string literals in the server's code.</summary>
    private static IEnumerable<string> FindStringLiteralsInServerCode()
    {
        using var program = new PEReader(File.OpenRead(typeof(TextFilter).Assembly.Location));
        var reader = program.GetMetadataReader();
        for (var next = MetadataTokens.UserStringHandle(1); !next.IsNil; next = reader.GetNextHandle(next))
            yield return reader.GetUserString(next);
    }

    private static bool IsPattern(string text)
    {
        if (!text.AsSpan().ContainsAnyInRange('\u4E00', '\u9FFF') || !text.AsSpan().ContainsAny("|*+{[^$")) return false;
        try
        {
            _ = new Regex(text);
            return true;
        }
        catch (ArgumentException)
        {
            // The text is only a part of a pattern, or isn't a pattern at all.
            return false;
        }
    }
}
