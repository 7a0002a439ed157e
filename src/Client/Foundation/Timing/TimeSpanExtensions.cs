namespace Client;

public static class TimeSpanExtensions
{
    /// <summary>Formats seconds as hours, minutes and seconds. Days are counted as 24 hours.</summary>
    public static string GetTimeStringByHourMinSec(this int sec)
    {
        sec = Math.Max(sec, 0);
        return $"{sec / 3600:D2}:{sec / 60 % 60:D2}:{sec % 60:D2}";
    }

    public static string GetTimeStringBy_DHMS(this int sec)
    {
        sec = Math.Max(sec, 0);
        return $"{sec / 86400}D:{sec / 3600 % 24:D2}:{sec / 60 % 60:D2}:{sec % 60:D2}";
    }
}
