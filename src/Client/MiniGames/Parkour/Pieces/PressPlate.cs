namespace Client;

/// <summary>How a switch goes down under somebody, and up again.</summary>
public sealed class PressPlate : Component
{
    public Animator? animator;
    public SoundSource? triggerAudio;

    /// <param name="speed">1 goes down, -1 up.</param>
    public void PlayPressAnimation(int speed)
    {
        if (animator is null || speed is not (1 or -1)) return;
        animator.Play(speed == 1 ? "Down" : "Up");
        if (speed == 1) triggerAudio?.Play();
    }
}
