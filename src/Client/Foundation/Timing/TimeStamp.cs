namespace Client;

/// <summary>The line above private messages that shows when they were written.</summary>
public sealed class TimeStamp : Component
{
    public Text? m_TimeStampTxt;

    public void SetTimeStampTxt(string info)
    {
        if (m_TimeStampTxt is { } text) text.Value = info;
    }
}
