namespace Client;

/// <summary>A bar that shows one of the dog's values, such as how clean it is, in percent.</summary>
public sealed class CPDogInfo : Component
{
    public Slider m_Slider;
    public Text m_ProgressTxt;

    public void SetProgress(double percent)
    {
        m_Slider.Value = (float)percent / 100;
        m_ProgressTxt.Value = $"{(int)percent}%";
    }
}
