/*
 * Numbers the kinds of contest. GameType values from the contest data are cast to this type, so
 * the numbers must stay in step with them.
 */
namespace Client;

public enum ActivityType
{
    /// <summary>
    /// GetCurrentActivityType also returns this when there is neither a contest nor ready data.
    /// </summary>
    Default = 0,
    AppleContest = 1,
    GhostChase = 2,
    ShiningLight = 3,
}
