namespace Client;

/// <summary>The phases of a contest.</summary>
public enum ActivityState
{
    Unknown = 0,
    None = 1,
    Ready = 2,
    Start = 3,
    Loading = 4,
    Gaming = 5,
    Result = 6,
    Show = 7,
}
